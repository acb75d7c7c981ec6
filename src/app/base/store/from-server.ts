import { ServerRecord } from './server-record';
import { ModelClass } from './table-types';

export function fromServer<T>(model: ModelClass<T>, record: ServerRecord): T {
  // The constructor isn't called, because it would first give every field its default.
  const object: InstanceType<typeof model> = Object.create(model.prototype);
  object.mapAPIData(record);
  return object;
}
