import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { Job } from '../../../areas/projects/job';
import { Schedule } from '../../../areas/time/schedule';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { StockMaterialComponent } from './stock-material.component';

const VALVE = { ItemID: 9001, ItemName: 'Ball valve', Type: 1, Required: 10, UpdatedRequired: 10 };
const TAPE = { ...VALVE, ItemID: 9002, ItemName: 'Thread tape' };

it('what was used stays listed once the card is saved, while the rest is hidden', async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  const Sections = { 500: { Departments: { 501: { Materials: [VALVE, TAPE] } } } };
  const schedule = (...MaterialsUsed: ServerRecord[]) => fromServer(Schedule, { AssociatedId: 501, MaterialsUsed });
  const fixture = TestBed.createComponent(StockMaterialComponent);
  const { componentRef, nativeElement } = fixture;
  componentRef.setInput('projectInfo', fromServer(Job, { Id: 1001, CompanyId: 2, Sections }));
  componentRef.setInput('schedule', schedule());
  componentRef.setInput('isOnSite', true);
  componentRef.setInput('jobCardOpen', true);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(nativeElement)).toContain('Thread tape'));
  nativeElement.querySelector('ion-toggle').dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
  await vi.waitFor(() => expect(textsOf(nativeElement)).not.toContain('Thread tape'));

  // Saving puts another schedule into the card.
  componentRef.setInput('schedule', schedule({ StockItemID: 9001, Quantity: 2, StorageDeviceID: 2 }));
  await vi.waitFor(() => expect(textsOf(nativeElement)).toContain('Ball valve'));
  expect(textsOf(nativeElement)).not.toContain('Thread tape');
});
