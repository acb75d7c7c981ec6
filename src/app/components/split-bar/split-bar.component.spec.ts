import { TestBed } from '@angular/core/testing';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { SplitBarComponent } from './split-bar.component';

it.each<[string, totalHours: number, hours: (number | undefined)[], shown: number[]]>([
  ['stand when a block that was divided by hand is opened again', 4, [1, 3], [1, 3]],
  ['stand if the block doesn’t end on a step', 4.1, [1, 3], [1, 3]],
  ['are even for a new block', 4, [undefined, undefined], [2, 2]],
  ['are even once another cost centre is added', 4, [1, 3, undefined], [1.5, 1.25, 1.25]],
  ['are even once a cost centre is removed', 4, [1, 1], [2, 2]],
  ['are even once the end has changed', 5, [1, 3], [2.5, 2.5]],
])('the hours of the cost centres %s', async (_, totalHours, hours, shown) => {
  vi.spyOn(TestBed.inject(TimesheetConfigService), 'getTimeSteps').mockResolvedValue({ step: 15, threshold: 0 });
  const entries = hours.map((one, index) => ({ costCenterId: index + 71, hours: one }));
  const bar = TestBed.createComponent(SplitBarComponent);
  bar.componentRef.setInput('CostCentres', entries);
  bar.componentRef.setInput('totalHours', totalHours);
  bar.detectChanges();
  await bar.whenStable();
  expect(entries.map(entry => entry.hours)).toEqual(shown);
});
