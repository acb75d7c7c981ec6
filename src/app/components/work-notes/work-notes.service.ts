import { Injectable, inject } from '@angular/core';
import { WindowService } from '../../base/basics/window.service';
import { WorkNotes, WorkNotesInputs } from './work-notes';

@Injectable({ providedIn: 'root' })
export class WorkNotesService {
  private readonly windowService = inject(WindowService);

  /**
   * Shows a note, which can be changed unless it is read only. Gives nothing if the window was closed without a button.
   */
  async open(inputs: WorkNotesInputs): Promise<WorkNotes | undefined> {
    const { WorkNotesPage } = await import('./work-notes.page');
    // A note that can be changed is locked against the phone's back button, which would throw away what was written.
    return this.windowService.open(WorkNotesPage, { inputs }, !inputs.isReadOnly);
  }
}
