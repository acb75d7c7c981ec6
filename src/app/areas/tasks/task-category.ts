/*
 * Maps a server record to a task category, with `tarVEXId` read from `taskCategoryId`.
 */
import { model, number, text, uuid, value } from '../../base/store/model';

export class TaskCategory extends model({
  id: uuid(),
  tarVEXId: number('taskCategoryId', null),
  categoryName: text('categoryName'),
  companyId: number('companyId'),
  removed: value<number | ''>('removed', ''),
}) {}
