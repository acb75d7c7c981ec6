import { Contact } from '../store/contact';
import { listOf, model } from '../store/model';
import { QuoteContact } from './quote-contact';

export class CustomerContactLists extends model({
  quoteContacts: listOf('QuoteContacts', QuoteContact),
  allContacts: listOf('AllContacts', Contact),
}) {}
