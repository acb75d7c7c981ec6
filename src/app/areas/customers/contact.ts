import { model, number, text } from '../../base/store/model';

export class Contact extends model({
  tarVEXId: number('Id'),
  name: text('Name'),
  email: text('Email'),
}) {}
