import { formatDate } from '../../base/basics/dates';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { salesAgendaOf } from './sales-agenda';
import { SalesProject } from './sales-project';

const today = formatDate();
const SAM = 21;

describe('the sales agenda', () => {
  const project = (record: ServerRecord) => fromServer(SalesProject, record);
  const visits = (...starts: string[]) => [
    { CostCenterID: 8, Blocks: starts.map(start => ({ StartTime: start, EndTime: `${today} 12:30` })) },
  ];
  const costCentres = (...names: string[]) => [{ CostCenters: names.map((Name, at) => ({ Id: at + 7, Name })) }];

  it('lists each visit of today, and what is to be finished today', () => {
    const both = project({
      Id: 1,
      TechnicianId: SAM,
      DueDate: today,
      Schedules: visits(`${today} 07:00`, `${today} 10:15`, '2020-01-01 08:00'),
    });
    const others = [
      { TechnicianId: SAM, DueDate: '2020-01-01' },
      { TechnicianId: SAM },
      { TechnicianId: 22, DueDate: today },
      { TechnicianId: SAM, DueDate: today, Schedules: visits(`${today} 07:00`), IsDiscountFeeApplied: true },
    ].map(project);
    const { scheduled, assigned } = salesAgendaOf([both, ...others], SAM);
    expect(scheduled.map(({ startTime, endTime }) => [startTime, endTime])).toEqual([
      ['07:00', '12:30'],
      ['10:15', '12:30'],
    ]);
    expect(assigned).toMatchObject([{ tarVEXId: 1, customerName: '', address: '' }]);
    expect(salesAgendaOf([both]).assigned).toEqual([]);
  });

  it.each([
    ['the request number', { RequestNo: 'R-5', Sections: costCentres('Gas') }, 'R-5'],
    ['the only cost centre', { Sections: costCentres('Gas') }, 'Gas'],
    ['the cost centre of the visit', { Sections: costCentres('Gas', 'Drainage') }, 'Drainage'],
    [
      'nothing if it can’t tell',
      { Sections: costCentres('Gas', 'Drainage'), Schedules: [{ Blocks: visits(`${today} 07:00`)[0].Blocks }] },
      '',
    ],
  ])('names a visit by %s', (_, record, name) => {
    const { scheduled } = salesAgendaOf([project({ Schedules: visits(`${today} 07:00`), ...record })]);
    expect(scheduled[0].scheduledCostCenterName).toBe(name);
  });

  it('names the company if there are several', () => {
    const companies = [{ id: 2, name: 'Riverbend Gas' }];
    const { assigned } = salesAgendaOf([project({ CompanyId: 2, TechnicianId: SAM, DueDate: today })], SAM, companies);
    expect(assigned[0].companyName).toBe('Riverbend Gas');
  });
});
