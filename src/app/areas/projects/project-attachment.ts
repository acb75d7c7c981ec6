import type { PhotoWithBase64 } from '../../base/device/camera-plugin.service';
import { local, model, number, text, uuid, value } from '../../base/store/model';
import type { ProjectTS } from './project-ts';

/** A photo or file that was taken on the device for a job, on its way to the server. */
export class ProjectAttachment extends model({
  id: uuid(),
  name: text('Name'),
  /** Where the file lies on this device. */
  uri: text('Uri'),
  image: value<PhotoWithBase64 | null>('Image', null),
  timetaken_at: text('Timetaken_at', null),
  attachementFolderId: number('AttachmentFolderId', null).as('AttachmentFolderId'),
  tmpName: text('TmpName'),
  projectId: local<number | null>(),
  isQuote: local<boolean>(),
  companyId: local<number | null>(),
  isPatch: local<boolean>(),
  isDelete: local<boolean>(),
  moduleName: local('TS').notRestored(),
}) {
  /** A copy for the queue, without the picture, which is stored separately. */
  static copyObjectWithoutBase64(attachment: ProjectAttachment): ProjectAttachment {
    const { projectId, isQuote, name, attachementFolderId, id, companyId } = attachment;
    return Object.assign(new ProjectAttachment(), { projectId, isQuote, name, attachementFolderId, id, companyId });
  }

  static createAttachment(
    image: PhotoWithBase64,
    id: string,
    project: ProjectTS,
    attachementFolderId: number | null,
  ): ProjectAttachment {
    return Object.assign(new ProjectAttachment(), {
      id,
      projectId: project.tarVEXId,
      isQuote: false,
      companyId: project.companyId,
      name: image.imageName,
      attachementFolderId,
      image,
    });
  }

  getTarVEXId(): null {
    return null;
  }
}
