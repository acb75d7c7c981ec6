import { model, text } from '../../base/store/model';

export class ProjectScheduleBlock extends model({
  startTime: text('StartTime'),
  endTime: text('EndTime'),
}) {}
