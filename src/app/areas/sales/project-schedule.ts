import { listOf, model, number } from '../../base/store/model';
import { ProjectScheduleBlock } from './project-schedule-block';

/** The visits that are planned for a cost centre. Each block is one visit. */
export class ProjectSchedule extends model({
  tarVEXId: number('Id'),
  costCenterID: number('CostCenterID', null),
  totalHours: number('TotalHours'),
  scheduleBlocks: listOf('Blocks', ProjectScheduleBlock),
}) {}
