import { model, number, text } from '../../base/store/model';

/** A material that a pre-build uses. */
export class PrebuildPart extends model({
  displayOrder: number('DisplayOrder'),
  name: text('Name'),
  qty: number('Qty'),
}) {}
