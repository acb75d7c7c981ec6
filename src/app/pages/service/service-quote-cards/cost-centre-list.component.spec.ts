import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { Quote } from '../../../areas/projects/quote';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroup } from '../../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { CostCentreListComponent } from './cost-centre-list.component';

const navigateForward = vi.fn();

async function show(record: object, { viewPricing = 1, isUSBuild = false } = {}) {
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: NavController, useValue: { navigateForward } },
      { provide: NumbersService, useValue: { formatCurrency: (amount: number) => `$${amount}` } },
    ],
  });
  const group = new MobileSecurityGroup();
  group.general.viewPricing = viewPricing;
  vi.spyOn(TestBed.inject(MobileSecurityGroupService), 'getUserSecurityGroup').mockResolvedValue(group);
  vi.spyOn(TestBed.inject(ConfigService), 'isUSBuild').mockResolvedValue(isUSBuild);
  const projectInfo = fromServer(Quote, { Id: 2001, IsQuote: true, ...record });
  const running = { projectInfo, schedule: { associatedId: 21 } };
  vi.spyOn(TestBed.inject(ScheduleBlockTSService), 'getDbData').mockResolvedValue(running);
  const fixture = TestBed.createComponent(CostCentreListComponent);
  fixture.componentRef.setInput('card', { projectInfo, schedule: { associatedId: 22 } });
  fixture.autoDetectChanges();
  for (let step = 0; step < 3; step++) await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
}

const costCentre = (DepartmentName: string, more: object = {}) => ({
  DepartmentName,
  Totals: { totals: 100, totalInc: 110 },
  ...more,
});
const Sections = {
  20: {
    SectionName: '',
    Departments: {
      21: costCentre('Kitchen'),
      22: costCentre('Bathroom'),
      23: costCentre('Garage', { IsOptional: true, Totals: null }),
      24: costCentre('Roof', { IsLocked: true }),
      25: { DepartmentName: 'Gold', IsMembership: true, Totals: { totalInc: 99 } },
    },
  },
};

it.each([
  ['with its prices', {}, {}, ['Add Section', '-', 'ADD'], ['$110', '$110', '$0', '$110', '$99']],
  ['in the United States', {}, { isUSBuild: true }, ['Add Section', '-', 'ADD'], ['$100', '$100', '$0', '$100', '$99']],
  ['for who may not see prices', {}, { viewPricing: 0 }, ['Add Section', '-', 'ADD'], []],
  ['of the type Service', { Type: 'Service' }, { viewPricing: 0 }, ['ADD'], []],
])('lists a quote %s', async (_, record, rights, header, prices) => {
  const texts = textsOf(await show({ Sections, ...record }, rights));
  expect(texts.slice(0, header.length + 1)).toEqual(['In this quote', ...header]);
  expect(texts.filter(text => text.startsWith('$'))).toEqual(prices);
  expect(texts).toContain('(optional)');
});

it('a cost centre can’t be deleted while time is recorded on it or its card is open, and a locked one doesn’t open', async () => {
  const list = await show({ Sections });
  const rows = [...list.querySelectorAll('ion-item:has(> button)')];
  const canDelete = rows.map(row => row.querySelector('ion-button') && !row.querySelector('ion-button')!.disabled);
  expect(canDelete).toEqual([null, false, true, false]);
  expect(rows[0].querySelector('ion-icon[name=timer]')).toBeTruthy();
  const [, bathroom, , roof] = list.querySelectorAll<HTMLButtonElement>('ion-item > button');
  roof.click();
  expect(navigateForward).not.toHaveBeenCalled();
  bathroom.click();
  expect(navigateForward).toHaveBeenCalledWith('/cost-centre-tabs');
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject({
    selectedSection: { tarVEXId: 20 },
    selectedCostCentre: { tarVEXId: 22 },
  });
});

it('a quote without sections says so', async () => {
  expect(textsOf(await show({}))).toContain('Nothing added yet');
});
