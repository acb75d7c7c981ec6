import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { StockItem } from './stock-item';
import { StockItemsService } from './stock-items.service';

it('an item keeps its own stock on every device of every company', async () => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  const stock = TestBed.inject(StockItemsService);
  const elbows = (StorageDeviceID: number, CompanyID: number, InStock: number) => ({
    ID: 3003,
    StorageDeviceID,
    CompanyID,
    InStock,
  });
  await stock.updateAPIData([elbows(1, 1, 120), elbows(3, 1, 14), elbows(1, 2, 50)], false, StockItem);
  await stock.updateAPIData([elbows(3, 1, 11)], true, StockItem);
  expect((await stock.get()).map(({ inStock }) => inStock)).toEqual([120, 11, 50]);
});
