import { Pipe, PipeTransform } from '@angular/core';

/** The names of technicians, contractors and plant by their ids. Who is no longer known is left out. */
@Pipe({ name: 'workerNames' })
export class WorkerNamesPipe implements PipeTransform {
  transform(ids: number[], workers: Map<number, string>): string {
    return ids.flatMap(id => workers.get(id) ?? []).join(', ');
  }
}
