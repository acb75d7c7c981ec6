import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { Plant } from '../../areas/company/plant';
import { TechnicianLists, TechnicianListsService } from '../../areas/company/technician-lists.service';
import { TimesheetEmployee } from '../../areas/company/timesheet-employee';
import { fromServer } from '../../base/store/from-server';
import { TechnicianSelectionPage } from './technician-selection.page';

it('gives all that are ticked, also those that the search hides, and nothing before they are known', async () => {
  let load = (_lists: TechnicianLists) => {};
  const getLists = () => new Promise<TechnicianLists>(resolve => (load = resolve));
  const results: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [
      { provide: TechnicianListsService, useValue: { getLists } },
      { provide: ModalController, useValue: { dismiss: (result: unknown) => results.push(result) } },
    ],
  });
  const fixture = TestBed.createComponent(TechnicianSelectionPage);
  fixture.componentRef.setInput('employeesSelected', [61, 22]);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const done = () => page.querySelector<HTMLElement>('[slot=end] ion-button')!.click();
  const names = () => [...page.querySelectorAll('ion-checkbox')].map(({ textContent }) => textContent!.trim());
  done();

  load({
    employees: [
      fromServer(TimesheetEmployee, { Id: 21, Name: 'Ali' }),
      fromServer(TimesheetEmployee, { Id: 22, Name: 'Priya' }),
    ],
    contractors: [],
    plants: [fromServer(Plant, { Id: 61, Name: 'Excavator' })],
  });
  await vi.waitFor(() => expect(names()).toEqual(['Ali', 'Priya', 'Excavator']));
  page.querySelector('ion-searchbar')!.dispatchEvent(new CustomEvent('ionInput', { detail: { value: ' ALI ' } }));
  fixture.detectChanges();
  expect(names()).toEqual(['Ali']);
  done();
  expect(results).toEqual([
    undefined,
    [
      { id: 22, name: 'Priya' },
      { id: 61, name: 'Excavator' },
    ],
  ]);
});
