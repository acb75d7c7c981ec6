import { listOf, model, number } from '../../base/store/model';
import { ProjectScheduleBlock } from './project-schedule-block';

/** A visit that is planned for a job or quote. */
export class ProjectSchedule extends model({
  tarVEXId: number('Id'),
  costCenterID: number('CostCenterID', null),
  totalHours: number('TotalHours'),
  scheduleBlocks: listOf('Blocks', ProjectScheduleBlock),
}) {}
