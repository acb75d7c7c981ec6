import { inDays, type ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';
import { companyIds } from './company.ts';

const SUPPLIERS = [
  'Northside Pipe and Fittings',
  'Hartmann and Daughters Copper Supplies',
  'Bayside Hot Water Spares',
  'Brisbane Valve Company',
  'Harbour Pumps',
  'Valley Bathroom Centre',
  'Logan Drainage Supplies',
  'Redcliffe Gas Fittings',
  'Ipswich Plumbing Trade',
  'Kedron Tapware',
  'Moreton Irrigation',
  'Sandgate Seals & Gaskets',
  'Coorparoo Tool Hire',
  'Albion Steel Merchants',
  'Wynnum Water Filters',
  'Everton Electrical',
  'Capalaba Solar Hot Water',
  'Stafford Roofing',
  'Toowong Tiles',
  'Milton Safety Wear',
  'Nundah Fasteners',
  'Oxley Concrete',
  'Zillmere Insulation',
];

/** Riverbend's suppliers, and its purchase orders, both open and received. An order for a job names its cost centre. */
export function samplePurchasing(settings: Settings) {
  const [plumbing] = companyIds(settings);
  const order = (Id: number, SupplierID: number, days: number, more: ServerRecord): ServerRecord => ({
    Id,
    CompanyID: plumbing,
    SupplierID,
    Date: inDays(days),
    StorageDeviceID: 3,
    PrivateNotes: '',
    IsReceived: false,
    Items: [],
    ...more,
  });
  const item = (tarVEXId: number, qty: number) => ({ tarVEXId, qty, storageId: 3, sectionDepartmentId: 0 });
  return {
    suppliers: SUPPLIERS.map((Name, at): ServerRecord => ({ ID: at + 1, Name, CompanyID: plumbing })),
    purchaseOrders: [
      order(3318, 1, -1, { Items: [item(3013, 2), item(3020, 1), item(3001, 12), item(3026, 40)] }),
      order(3317, 2, -1, { PrivateNotes: 'Leave it at the counter.', Items: [item(3002, 6)] }),
      order(3311, 3, -5, { IsReceived: true, Items: [item(3022, 4)] }),
      order(3309, 4, -5, { IsReceived: true, Items: [item(3010, 10), item(3011, 10)] }),
    ],
  };
}
