import type { ServerRecord } from '../records.ts';

/** What is priced on the cost centres of jobs and quotes, each line as the app sends it. */
export function sampleSales() {
  const line = (Id: number, CostCentre: number, List: string, Qty: number, item: ServerRecord): ServerRecord => ({
    Id,
    CostCentre,
    List,
    Total: { Qty },
    ...item,
  });
  return {
    /** The last id that was given to a new section, cost centre or line. */
    lastId: 90000,
    salesLines: [
      line(8001, 10041, 'catalogs', 1, { StockItem: 3022 }),
      line(8002, 10041, 'labors', 1.5, { LaborType: 71 }),
      line(8007, 10041, 'catalogs', 1, { StockItem: 3024 }),
      line(8008, 10061, 'catalogs', 4, { StockItem: 3016 }),
      line(8009, 10071, 'catalogs', 2, { StockItem: 3018 }),
      line(8010, 10071, 'catalogs', 2, { StockItem: 3019 }),
      line(8003, 20011, 'catalogs', 1, { StockItem: 3021 }),
      line(8004, 20011, 'oneOffs', 1, { Type: 'Material', Description: 'Concrete plinth', SellPrice: 140 }),
      line(8005, 20011, 'labors', 5, { LaborType: 71 }),
      line(8006, 20021, 'prebuilds', 4, { PrebuildItem: 3501 }),
    ],
  };
}
