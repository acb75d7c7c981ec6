import { Injectable } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { ServerRecord } from './server-record';
import { Column } from './table-types';
import { TableService } from './table.service';

interface UnsavedInput {
  /** The page and the record that it belongs to. */
  id: string;
  input: unknown;
}

/**
 * What was typed or recorded on a page and isn't saved yet: phones end apps behind the camera. The same page finds it
 * again, for the same record only, until it is saved or discarded.
 */
@Injectable({ providedIn: 'root' })
export class UnsavedInputService extends TableService<UnsavedInput> {
  readonly DB_KEY = 'Unsaved-Input';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): UnsavedInput {
    return record as unknown as UnsavedInput;
  }

  /** Nothing where it can't be read: the page then opens as it would have. */
  async find<Input>(id: string): Promise<Input | undefined> {
    // Behind what is still being written.
    const found = await this.inTurn(() => this.getById(id)).catch(error =>
      this.logService.err(`The input of ${id} can't be read`, error),
    );
    return found?.input as Input | undefined;
  }

  /** In place of what was kept before. The page goes on where that fails. */
  async keep(id: string, input: unknown): Promise<void> {
    // As it is now: the page goes on changing it.
    const inserts = this.toRows([{ id, input }]);
    await this.inTurn(() => this.dbService.write({ removals: [id], inserts })).catch(error =>
      this.logService.err(`The input of ${id} was not kept`, error),
    );
  }

  /**
   * Puts back into a form what was typed there, and keeps each change from now on. Where it doesn't begin as it did then, only
   * what `merge` makes of both comes back.
   */
  async keepForm<Input>(
    id: string,
    form: AbstractControl<Input>,
    merge?: (typed: Input, before: Input[], current: Input) => Input,
  ): Promise<void> {
    const before = form.getRawValue();
    const kept = await this.find<{ before: Input; typed: Input }>(id);
    if (kept && (merge || JSON.stringify(kept.before) === JSON.stringify(before))) {
      form.patchValue(merge ? merge(kept.typed, [kept.before], before) : kept.typed);
      form.markAsDirty();
    }
    form.valueChanges.subscribe(() => void this.keep(id, { before, typed: form.getRawValue() }));
  }

  /** Once it was saved or discarded. */
  async forget(id: string): Promise<void> {
    await this.deleteById(id).catch(error => this.logService.err(`The input of ${id} was not forgotten`, error));
  }
}
