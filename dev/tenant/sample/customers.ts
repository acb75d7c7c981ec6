import { inDays, nameOf, withTax, type ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';
import { companyIds, COST_CENTRES } from './company.ts';
import { RETAIL } from './price-book.ts';

// Each customer: name (a person's given name after a comma), phone, street, suburb, postcode, zone, what a visitor
// should know.
const CUSTOMERS = [
  [
    'Walsh, Ellen',
    '0491 570 006',
    '8 Jacaranda Street',
    'New Farm',
    '4005',
    1,
    'Dog in the yard, please close the gate.',
  ],
  ['Okafor, Daniel', '0491 570 158', '41 Ridge Road', 'Paddington', '4064', 1, ''],
  ['Lindqvist, Anna', '0491 570 159', '3/19 Harbour Parade', 'Hamilton', '4007', 2, 'Water meter is in the basement.'],
  ['Romano, Marco', '0491 570 110', '77 Orchard Avenue', 'Ashgrove', '4060', 2, ''],
  [
    'Chen, Mei',
    '0491 573 770',
    '15 Boundary Lane',
    'West End',
    '4101',
    3,
    'Key in the lock box, code with the office.',
  ],
  ['Hughes, Peter', '0491 573 087', '230 Esplanade', 'Wynnum', '4178', 4, ''],
  ['Banksia Café', '07 5550 0121', '2 Market Place', 'Fortitude Valley', '4006', 1, 'No work from 11 am to 2 pm.'],
  [
    'Moreton Strata Services',
    '07 5550 0134',
    '60 Tower Street',
    'Brisbane City',
    '4000',
    1,
    'Report to the building manager.',
  ],
  [
    'Gumtree Early Learning',
    '07 5550 0147',
    '9 Playfield Crescent',
    'Carindale',
    '4152',
    3,
    'Sign in at the front desk.',
  ],
  ['Seabreeze Motel', '07 5550 0158', '118 Foreshore Drive', 'Manly', '4179', 4, ''],
  ['Ironbark Brewing', '07 5550 0163', '24 Foundry Road', 'Banyo', '4014', 2, 'Steel-capped boots in the brewhouse.'],
  [
    'St Brigid Aged Care',
    '07 5550 0179',
    '5 Chapel Hill Road',
    'Indooroopilly',
    '4068',
    3,
    'Hot water off only after 9 am.',
  ],
] as const;

/** A dozen customers with one site each, at the same place in both lists, and the memberships that are on offer. */
export function sampleCustomers(settings: Settings) {
  const [plumbing, gas = plumbing] = companyIds(settings);
  const customers: ServerRecord[] = [];
  const sites: ServerRecord[] = [];

  for (const [at, [name, phone, street, city, postcode, ZoneId, SiteNotes]] of CUSTOMERS.entries()) {
    const Id = 201 + at;
    const CompanyId = at % 4 === 3 ? gas : plumbing;
    const [FamilyName, GivenName] = name.split(', ');
    const IsCompany = !GivenName;
    const contact = IsCompany ? 'Front desk' : `${GivenName} ${FamilyName}`;
    const Email = `${(GivenName ?? name.split(' ')[0]).toLowerCase()}@mail.example`;
    const Address = { Address: street, City: city, State: 'QLD', PostalCode: postcode, Country: 'Australia' };
    const [Phone, Mobile] = IsCompany ? [phone, ''] : ['', phone];

    customers.push({
      Id,
      CompanyId,
      ...(IsCompany ? { CompanyName: name } : { GivenName, FamilyName }),
      IsCompany,
      IsSitesAvailable: true,
      Email,
      Phone,
      AltPhone: '',
      Mobile,
      Archived: false,
      PartTaxCodeId: 1,
      LabourTaxCodeId: 1,
      ServiceJobCostCenterId: 0,
      IsPONumberRequired: name === 'Moreton Strata Services',
      ServiceFeeID: 0,
      IsOnStop: name === 'Seabreeze Motel',
      Contracts: IsCompany ? [{ id: 300 + at, name: 'Yearly maintenance', status: 0 }] : [],
      ActiveMembership: at === 0 ? { Id: 1, Name: 'Home care plan', Discount: 10, ExpiryDate: inDays(200) } : null,
      Address,
      LabourRates: [],
      // Private customers get the pricing tier of the company.
      PricingTiers: IsCompany ? [{ Id: RETAIL, MaterialMarkup: 0, UsePricingTierDefault: true, CompanyId: 0 }] : [],
      Contacts: [
        {
          QuoteContacts: [{ Id: 400 + at, Name: contact, Email, Mobile, Phone }],
          AllContacts: [{ Id: 400 + at, Name: contact, Email }],
        },
      ],
    });
    sites.push({
      Id: 501 + at,
      CompanyId,
      Name: IsCompany ? name : `${street}, ${city}`,
      ClientIds: [Id],
      ZoneId,
      WorkPhone: Phone,
      MobilePhone: Mobile,
      PrimaryContact: contact,
      Email,
      SiteContracts: [],
      SiteNotes,
      Address,
      BillingAddress: Address,
      PartTaxCodeId: 1,
      LabourTaxCodeId: 1,
    });
  }

  const membership = (Id: number, Name: string, price: number, Discount: number, DurationNumber: number) => ({
    Id,
    Name,
    DurationNumber,
    DurationValue: 'Month',
    SellPrice: price,
    SellPriceInc: withTax(price),
    SalesTaxCodeId: 1,
    Discount,
    IsArchived: false,
    CompanyId: 0,
  });
  return {
    customers,
    sites,
    memberships: [
      membership(1, 'Home care plan', 180, 10, 12),
      membership(2, 'Business care plan', 90, 15, 1),
    ] as ServerRecord[],
    siteHistory: siteHistory(sites[0], customers[0]),
  };
}

/** Work that is too old for the technician's list of jobs. */
function siteHistory({ Id }: ServerRecord, customer: ServerRecord): ServerRecord[] {
  const visit = (JobID: number, JobName: string, days: number, done: string, TechnicianNotes = '') => ({
    SiteID: Id,
    JobID,
    JobName,
    Department: COST_CENTRES.hotWater.Name,
    ScheduleDate: inDays(days),
    WorkCompletedNotes: `<div>${done}</div>`,
    TechnicianNotes,
    Employee: 'Priya Nair',
    EmployeePhone: '07 5550 0100',
    EmployeeMobile: '0491 570 157',
    CustomerName: nameOf(customer),
    CustomerEmail: customer['Email'],
    CustomerPhone: customer['Phone'],
    CustomerMobile: customer['Mobile'],
  });
  return [
    visit(911, 'Relief valve dripping', -210, 'Relief valve replaced.', '<div>The tank itself is 14 years old.</div>'),
    visit(840, 'No hot water', -520, 'New lower element fitted, thermostat set to 60 °C.'),
  ];
}
