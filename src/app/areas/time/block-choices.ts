import { ScheduleBlock } from './schedule-block';

/** What the time of a block is for, at which rate, and who worked along. Stored together with recorded time. */
export type BlockChoices = Pick<
  ScheduleBlock,
  'associatedId' | 'costCenters' | 'employeeIds' | 'isTravel' | 'labourTypeId' | 'labourTypeName'
>;

export const choicesOf = ({
  associatedId,
  costCenters,
  employeeIds,
  isTravel,
  labourTypeId,
  labourTypeName,
}: ScheduleBlock): BlockChoices => ({ associatedId, costCenters, employeeIds, isTravel, labourTypeId, labourTypeName });
