import { model, modelOf, number } from '../../base/store/model';
import { ItemAttachments } from './item-attachments';

/** The images of a catalogue item or pre-build, which are kept apart from it. */
export class ItemWithImages extends model({
  tarVEXId: number('Id'),
  attachments: modelOf('Attachments', ItemAttachments),
}) {}
