import { Injectable } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { ServerRecord } from './server-record';
import { Column } from './table-types';
import { TableService } from './table.service';

interface UnsavedInput {
  /** The page and the record to which the input belongs. */
  id: string;
  input: unknown;
}

/**
 * Keeps what was typed or recorded on a page until it is saved or discarded, because a phone may end the app at any
 * time, for example while the camera is open.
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

  /** The input that was kept. Undefined if there is none, or if it can't be read: the page then opens without it. */
  async find<Input>(id: string): Promise<Input | undefined> {
    // In turn, so that input which is still being written is found.
    const found = await this.inTurn(() => this.getById(id)).catch(error =>
      this.logService.err(`The input of ${id} can't be read`, error),
    );
    return found?.input as Input | undefined;
  }

  /** Keeps the input, in place of what was kept before. If that fails, it is only logged, and the page goes on. */
  async keep(id: string, input: unknown): Promise<void> {
    // Made into a text at once, because the page goes on changing the input.
    const inserts = this.toRows([{ id, input }]);
    await this.inTurn(() => this.dbService.write({ removals: [id], inserts })).catch(error =>
      this.logService.err(`The input of ${id} was not kept`, error),
    );
  }

  /**
   * Puts the kept input back into a form, and keeps each change from now on. If the form has begun with other values
   * this time, the input comes back only if `merge` combines the two.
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

  /** Deletes the input once it was saved or discarded. */
  async forget(id: string): Promise<void> {
    await this.deleteById(id).catch(error => this.logService.err(`The input of ${id} was not forgotten`, error));
  }
}
