import { Contact } from '../store/contact';
import { extended, text } from '../store/model';

export class QuoteContact extends extended(Contact, {
  mobile: text('Mobile'),
  phone: text('Phone'),
}) {}
