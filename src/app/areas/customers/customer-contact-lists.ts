import { listOf, model } from '../../base/store/model';
import { Contact } from './contact';
import { QuoteContact } from './quote-contact';

export class CustomerContactLists extends model({
  quoteContacts: listOf('QuoteContacts', QuoteContact),
  allContacts: listOf('AllContacts', Contact),
}) {}
