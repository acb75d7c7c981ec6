import { ServerRecord } from './server-record';
import { ModelClass } from './table-types';

/** A server record as a model object. */
export function fromServer<T>(model: ModelClass<T>, record: ServerRecord): T {
  // Without the constructor, which would map all defaults first.
  const object: InstanceType<typeof model> = Object.create(model.prototype);
  object.mapAPIData(record);
  return object;
}
