import { Injectable } from '@angular/core';
import { FileViewer } from '@capacitor/file-viewer';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class FileOpenerService {
  /** Opens the file in the device's own viewer for its type. */
  open$(path: string): Observable<void> {
    return native$('FileOpener.open$', () => FileViewer.openDocumentFromLocalPath({ path }));
  }
}
