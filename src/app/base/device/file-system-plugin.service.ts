import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import {
  CopyResult,
  Directory,
  Encoding,
  Filesystem,
  ReadFileResult,
  ReaddirResult,
  WriteFileResult,
} from '@capacitor/filesystem';
import { Observable, defer, map } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { ERRORS, ErrorEntry } from '../basics/errors';
import { injectLazily } from '../basics/inject-lazily';
import { native$ } from './native';

/** A part of the device's storage: `Data` is the app's own. */
type StorageArea = keyof typeof Directory;

const DIRECTORY_EXISTS = 'OS-PLUG-FILE-0010';
const PIECE_SIZE = 1024 * 1024;

@Injectable({ providedIn: 'root' })
export class FileSystemPluginService {
  // Injected lazily, because the error service writes to the log, and the log uses this service for its files.
  private readonly errorService = injectLazily(() => ErrorService);

  /** The file's content as base64 text. */
  readFile$(uri: string): Observable<string> {
    return this.coded$({ location: 'fileSystemPluginService.readFile$' }, async () => {
      const { data } = await Filesystem.readFile({ path: uri });
      return data as string;
    });
  }

  readFileWithBase64Prefix$(uri: string): Observable<string> {
    return this.readFile$(uri).pipe(map(data => `data:image/*;charset=utf-8;base64,${data}`));
  }

  /** Writes base64 text as the bytes that it stands for. */
  writeFile$(path: string, data: string, area: StorageArea = 'Data'): Observable<WriteFileResult> {
    return native$('Filesystem.writeFile$', () =>
      Filesystem.writeFile({ path, data, directory: Directory[area], recursive: true }),
    );
  }

  writeBlob$(path: string, data: Blob, area: StorageArea = 'Data'): Observable<string> {
    const location = 'fileSystemPluginService.writeBlob$';
    return this.coded$({ location, parameterName: 'isNative' }, async () => {
      if (!path || !data) this.fail(ERRORS.ParameterIsFalsy, { location, parameters: { path, data } });
      const directory = Directory[area];
      // Only text can be handed to the native side, so a large file goes there in pieces. It gets its name when it is
      // complete.
      const part = `${path}.part`;
      await Filesystem.writeFile({ path: part, directory, data: '', recursive: true });
      for (let start = 0; start < data.size; start += PIECE_SIZE)
        await Filesystem.appendFile({
          path: part,
          directory,
          data: await toBase64(data.slice(start, start + PIECE_SIZE)),
        });
      await Filesystem.rename({ from: part, to: path, directory, toDirectory: directory });
      return (await Filesystem.getUri({ path, directory })).uri;
    });
  }

  /** The file's URI; fails when there is no such file. */
  checkAndGetFile$(path: string, area: StorageArea = 'Data'): Observable<string> {
    const location = 'fileSystemPluginService.checkAndGetFile$';
    return this.coded$({ location, parameterName: 'isNative' }, async () => {
      if (!path) this.fail(ERRORS.ParameterIsFalsy, { location, parameters: { path } });
      return (await Filesystem.stat({ path, directory: Directory[area] })).uri;
    });
  }

  rmdir$(path: string, area: StorageArea = 'Data'): Observable<void> {
    return native$('Filesystem.rmdir$', () => Filesystem.rmdir({ path, directory: Directory[area], recursive: true }));
  }

  mkdir$(path: string, area: StorageArea = 'Data'): Observable<void> {
    return native$('Filesystem.mkdir$', async () => {
      try {
        await Filesystem.mkdir({ path, directory: Directory[area], recursive: true });
      } catch (error) {
        throw (error as { code?: string }).code === DIRECTORY_EXISTS ? new Error('Directory exists') : error;
      }
    });
  }

  deleteFile$(path: string, area: StorageArea = 'Data'): Observable<void> {
    return native$('Filesystem.deleteFile$', () => Filesystem.deleteFile({ path, directory: Directory[area] }));
  }

  /** Copies a file. `source` is its path in `sourceArea`, or its URI. */
  copy$(
    source: string,
    target: string,
    sourceArea: StorageArea = 'Data',
    targetArea: StorageArea = 'Data',
  ): Observable<CopyResult> {
    const isUri = /^\w+:/.test(source);
    return native$('Filesystem.copy$', () =>
      Filesystem.copy({
        from: source,
        to: target,
        directory: isUri ? undefined : Directory[sourceArea],
        toDirectory: Directory[targetArea],
      }),
    );
  }

  list$(path: string, area: StorageArea = 'Data'): Observable<ReaddirResult> {
    return native$('Filesystem.readdir$', () => Filesystem.readdir({ path, directory: Directory[area] }));
  }

  readAsText$(path: string, area: StorageArea = 'Data'): Observable<ReadFileResult> {
    return native$('Filesystem.readAsText$', () =>
      Filesystem.readFile({ path, directory: Directory[area], encoding: Encoding.UTF8 }),
    );
  }

  appendFile$(path: string, text: string, area: StorageArea = 'Data'): Observable<void> {
    return native$('Filesystem.appendFile$', () =>
      Filesystem.appendFile({ path, data: text, directory: Directory[area], encoding: Encoding.UTF8 }),
    );
  }

  /** Like `native$`, but in a browser it also logs an error, and fails with the code of that error. */
  private coded$<T>(details: object, call: () => Promise<T>): Observable<T> {
    return defer(() => (Capacitor.isNativePlatform() ? call() : this.fail(ERRORS.nativePlatformAlert, details)));
  }

  private fail(entry: ErrorEntry, details: object): never {
    this.errorService().throw(entry, details);
    throw new Error(entry.code);
  }
}

function toBase64(piece: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve((reader.result as string).split(',')[1]);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(piece);
  });
}
