import { ScheduleBlock } from './schedule-block';

/** What a block's time is for, which is stored with recorded time. */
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
