import { model, number, text } from '../../base/store/model';

export class AttachmentFolder extends model({
  id: number('ID', null).as('ID'),
  folderName: text('FolderName'),
  folderID: number('FolderID', null),
  type: text('Type'),
  parentID: number('ParentID', null),
}) {}
