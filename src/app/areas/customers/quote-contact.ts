import { extended, text } from '../../base/store/model';
import { Contact } from './contact';

export class QuoteContact extends extended(Contact, {
  mobile: text('Mobile'),
  phone: text('Phone'),
}) {}
