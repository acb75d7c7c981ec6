import { flag, model, text } from '../../base/store/model';

/** A file or a link that belongs to an item. */
export class ItemAttachmentContent extends model({
  base64Content: text('Base64Content'),
  fileName: text('FileName'),
  fileType: text('FileType'),
  link: text('Link'),
  isAttachment: flag('IsAttachment'),
}) {}
