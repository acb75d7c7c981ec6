import { fromServer } from '../../base/store/from-server';
import { Customer } from '../customers/customer';
import { SalesProject } from './sales-project';
import { isAccepted, signatureOf, signedSaleOf } from './signed-sale';

const basin = (Id: number, Name: string, Type: string) => ({
  Id,
  Name,
  Type,
  OneOffs: [{ Id, Description: 'Basin', Qty: 1, SellPrice: 500, SellPriceInc: 550 }],
});

it.each<[string, (quote: SalesProject) => unknown, boolean]>([
  ['nothing changes', () => undefined, true],
  ['rounding takes a cent', ({ sections }) => sections[0].costCenters[0].oneOffs[0].setSellPriceInc(549.99), true],
  ['the customer gets his number', ({ customerDetails }) => (customerDetails!.tarVEXId = 4), true],
  [
    'he takes the other basin, at the same price',
    ({ sections: [{ costCenters }] }) => costCenters.forEach(option => (option.isSelected = !option.isSelected)),
    false,
  ],
  [
    'there are two at half the price',
    ({ sections }) => Object.assign(sections[0].costCenters[0].oneOffs[0], { qty: 2 }).setSellPriceInc(275),
    false,
  ],
  ['it costs more', ({ sections }) => sections[0].costCenters[0].oneOffs[0].setSellPriceInc(560), false],
  ['it is for somebody else', quote => (quote.customerDetails = fromServer(Customer, { FamilyName: 'Ray' })), false],
])('a signature and an acceptance belong to what was agreed: %s', (_, change, isAgreed) => {
  const quote = fromServer(SalesProject, {
    CustomerDetails: { GivenName: 'Ann', FamilyName: 'Lee' },
    Sections: [{ CostCenters: [basin(1, 'Left basin', 'Primary'), basin(2, 'Right basin', 'Optional')] }],
  });
  quote.isQuote = true;
  quote.setSelectedCostCenters();
  const sale = signedSaleOf(quote);
  Object.assign(quote, { signature: 'data:image/png;base64,iVBOR', signed: sale, acceptance: { sale } });
  change(quote);
  const stored = new SalesProject(JSON.parse(JSON.stringify(quote)));
  expect(!!signatureOf(stored)).toBe(isAgreed);
  expect(isAccepted(Object.assign(stored, { signature: '' }))).toBe(isAgreed);
});
