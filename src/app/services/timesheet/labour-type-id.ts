import { Field } from '../store/fields';
import { converted } from '../store/model';

/** The rate of recorded time; selectors give it as text. */
export const labourTypeId = (): Field<number | null> => converted('LabourTypeId', id => parseInt(id, 10) || null);
