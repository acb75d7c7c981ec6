import { fromServer } from '../../base/store/from-server';
import { MobileStatus } from './mobile-status';

it('a mobile status without a StatusID is known by its ID', () => {
  expect(fromServer(MobileStatus, { ID: 7 }).statusId).toBe(7);
  expect(fromServer(MobileStatus, { ID: 7, StatusID: 12 }).statusId).toBe(12);
});
