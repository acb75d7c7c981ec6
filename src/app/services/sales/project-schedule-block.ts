/*
 * Holds the start and the end of one stretch of time, both as text and not as dates.
 */
import { model, text } from '../store/model';

export class ProjectScheduleBlock extends model({
  startTime: text('StartTime'),
  endTime: text('EndTime'),
}) {}
