import type { ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';
import { companyIds } from './company.ts';

const WAREHOUSE = 1;
const GAS_STORE = 2;
/** The van of Sam, who is the sample's technician. */
const VAN = 3;

// Item of the catalogue, how many are on the van and how many in the warehouse.
const STOCK = [
  [3001, 12, 240],
  [3003, 14, 120],
  [3004, 8, 80],
  [3005, 10, 100],
  [3007, 2, 24],
  [3010, 1, 36],
  [3011, 3, 24],
  [3012, 6, 40],
  [3013, 0, 6],
  [3014, 1, 8],
  [3016, 25, 300],
  [3017, 4, 48],
  [3018, 2, 20],
  [3019, 1, 12],
  [3020, 0, 3],
  [3022, 2, 15],
  [3023, 2, 15],
  [3024, 2, 150],
  [3025, 3, 36],
  [3026, 60, 1000],
];

/** The stock of the van and the warehouse. An item has one record for each place. */
export function sampleStock(settings: Settings, { catalogue }: { catalogue: ServerRecord[] }) {
  const [plumbing, gas] = companyIds(settings);
  const stock = (StorageDeviceID: number, ID: number, InStock: number): ServerRecord => {
    const { Name, PartNo, SearchTerm, IsImageAvailable } = catalogue.find(({ Id }) => Id === ID)!;
    return { ID, Name, PartNo, SearchTerm, IsImageAvailable, InStock, StorageDeviceID, CompanyID: plumbing };
  };
  return {
    storageDevices: [
      { ID: WAREHOUSE, Name: 'Warehouse', IsDefault: true, CompanyID: plumbing },
      ...(gas ? [{ ID: GAS_STORE, Name: 'Gas store', IsDefault: true, CompanyID: gas }] : []),
      { ID: VAN, Name: 'Van 3', IsDefault: false, CompanyID: plumbing },
    ].map(device => ({ ...device, parentID: 0 })),
    stock: [
      ...STOCK.map(([id, onVan]) => stock(VAN, id, onVan)),
      ...STOCK.map(([id, , inWarehouse]) => stock(WAREHOUSE, id, inWarehouse)),
    ],
  };
}
