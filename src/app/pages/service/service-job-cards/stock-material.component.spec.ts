import { ComponentFixture, TestBed } from '@angular/core/testing';
import { PopoverController } from '@ionic/angular/popover-controller';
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

const create = vi.fn();
const schedule = (...MaterialsUsed: ServerRecord[]) => fromServer(Schedule, { AssociatedId: 501, MaterialsUsed });

async function show(shown: Schedule): Promise<ComponentFixture<StockMaterialComponent>> {
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: PopoverController, useValue: { create } }],
  });
  const Sections = { 500: { Departments: { 501: { Materials: [VALVE, TAPE] } } } };
  const fixture = TestBed.createComponent(StockMaterialComponent);
  const { componentRef, nativeElement } = fixture;
  componentRef.setInput('projectInfo', fromServer(Job, { Id: 1001, CompanyId: 2, Sections }));
  componentRef.setInput('schedule', shown);
  componentRef.setInput('isOnSite', true);
  componentRef.setInput('jobCardOpen', true);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(nativeElement)).toContain('Thread tape'));
  return fixture;
}

it.each([
  ['less than what is submitted', '1', '2', 1],
  ['as much', '2', '2', 0],
  ['more', '3', '3', 0],
  ['nothing', '', '2', 0],
])('a typed quantity: %s', async (_, text, expected, notices) => {
  create.mockReset().mockResolvedValue({ present: vi.fn() });
  const fixture = await show(schedule({ StockItemID: 9001, Quantity: 2, StorageDeviceID: 2 }));
  const field: HTMLInputElement = fixture.nativeElement.querySelector('quantity-field input');
  document.body.append(fixture.nativeElement);
  field.focus();
  field.value = text;
  field.dispatchEvent(new Event('input'));
  field.dispatchEvent(new Event('change', { bubbles: true }));
  field.blur();
  expect(field.value).toBe(expected);
  expect(create).toHaveBeenCalledTimes(notices);
  fixture.nativeElement.remove();
});

it('what was used stays listed once the card is saved, while the rest is hidden', async () => {
  const { componentRef, nativeElement } = await show(schedule());
  nativeElement.querySelector('ion-toggle').dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
  await vi.waitFor(() => expect(textsOf(nativeElement)).not.toContain('Thread tape'));

  // Saving puts another schedule into the card.
  componentRef.setInput('schedule', schedule({ StockItemID: 9001, Quantity: 2, StorageDeviceID: 2 }));
  await vi.waitFor(() => expect(textsOf(nativeElement)).toContain('Ball valve'));
  expect(textsOf(nativeElement)).not.toContain('Thread tape');
});
