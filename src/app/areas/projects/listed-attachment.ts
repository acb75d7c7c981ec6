import { ServerRecord } from '../../base/store/server-record';

/** A file that the server lists with a project or its site. */
export interface ListedAttachment {
  fileName: string;
  folderId: number | null;
  /** The server's name for the file. A file that isn't uploaded yet has none. */
  tmpFileName: string | null;
  fileType: string;
  canModify: boolean;
  /** The local id of a file that was added here. */
  id?: string;
}

export interface ListedFolder {
  folderName: string;
  folderId: number;
  parentFolderId: number | null;
}

export const readAttachments = (attachments?: ServerRecord[] | null): ListedAttachment[] =>
  (attachments ?? []).map(({ FileName, FolderID, TmpFileName, FileType, CanDelete }) => ({
    fileName: FileName,
    folderId: FolderID,
    tmpFileName: TmpFileName,
    fileType: FileType,
    canModify: CanDelete,
  }));

export const readFolders = (folders?: ServerRecord[] | null): ListedFolder[] =>
  (folders ?? []).map(({ FolderName, AttachmentFolderID, ParentFolderID }) => ({
    folderName: FolderName,
    folderId: AttachmentFolderID,
    parentFolderId: ParentFolderID,
  }));
