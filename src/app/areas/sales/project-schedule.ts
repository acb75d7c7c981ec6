import { listOf, model, number } from '../../base/store/model';
import { ProjectScheduleBlock } from './project-schedule-block';

/** A visit. */
export class ProjectSchedule extends model({
  tarVEXId: number('Id'),
  costCenterID: number('CostCenterID', null),
  totalHours: number('TotalHours'),
  scheduleBlocks: listOf('Blocks', ProjectScheduleBlock),
}) {}
