import { model, modelOf } from '../../base/store/model';
import { ItemAttachmentContent } from './item-attachment-content';

export class ItemAttachments extends model({
  /** The image of the item. */
  default: modelOf('Default', ItemAttachmentContent),
  manual: modelOf('Manual', ItemAttachmentContent),
  brochure: modelOf('Brochure', ItemAttachmentContent),
  video: modelOf('Video', ItemAttachmentContent),
  other: modelOf('Other', ItemAttachmentContent),
}) {}
