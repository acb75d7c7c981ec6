import { Field } from '../../base/store/fields';
import { converted } from '../../base/store/model';

/** The id of the labour rate of recorded time, which may come as text. */
export const labourTypeId = (): Field<number | null> => converted('LabourTypeId', id => parseInt(id, 10) || null);
