import { inDays, SAM } from '../../dev/tenant/sample/company.ts';
import { SCHEDULE } from '../../dev/tenant/sample/jobs.ts';
import { NORMAL_TIME } from '../../dev/tenant/sample/setup.ts';

const hoursOf = (time: string) => Number(time.slice(0, 2)) + Number(time.slice(3)) / 60;

/** What the office has planned for the technician: a visit to a cost centre of a job, today or on another day. */
export const planned = (
  Id: number,
  [ProjectId, AssociatedId]: [job: number, costCentre: number],
  [from, to]: [from: string, to: string],
  { Date = inDays(0), LabourTypeId = NORMAL_TIME } = {},
) => ({
  Id,
  CompanyId: 0,
  EmployeeID: SAM,
  Date,
  ProjectId,
  AssociatedId,
  ScheduleType: SCHEDULE.job,
  MaterialsUsed: [] as object[],
  Blocks: [
    {
      StartTime: `${Date} ${from}`,
      EndTime: `${Date} ${to}`,
      Hours: hoursOf(to) - hoursOf(from),
      LabourTypeId,
      LabourTypeName: 'Normal time',
      IsJobCard: false,
    },
  ],
});
