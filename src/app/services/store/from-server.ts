import { ServerRecord } from './server-record';
import { ModelClass } from './table-types';

/** A server record as a model object. */
export function fromServer<T>(model: ModelClass<T>, record: ServerRecord): T {
  const object = new model();
  object.mapAPIData(record);
  return object;
}
