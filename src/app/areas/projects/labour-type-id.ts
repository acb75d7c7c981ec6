import { Field } from '../../base/store/fields';
import { converted } from '../../base/store/model';

/** The rate of recorded time; selectors give it as text. */
export const labourTypeId = (): Field<number | null> => converted('LabourTypeId', id => parseInt(id, 10) || null);
