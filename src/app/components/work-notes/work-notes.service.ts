import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular';
import { WorkNotes, WorkNotesInputs } from './work-notes';

@Injectable({ providedIn: 'root' })
export class WorkNotesService {
  private readonly modalController = inject(ModalController);

  /** Shows a note, to be changed unless it is read only. Nothing comes back where it was left without a button. */
  async open(inputs: WorkNotesInputs): Promise<WorkNotes | undefined> {
    const { WorkNotesPage } = await import('./work-notes.page');
    const window = await this.modalController.create({
      component: WorkNotesPage,
      componentProps: { inputs },
      cssClass: 'full-screen',
      // A tap beside the window or on the phone's back button would throw away what was written.
      canDismiss: async (_data, role) => !!inputs.isReadOnly || role !== 'backdrop',
    });
    await window.present();
    return (await window.onDidDismiss<WorkNotes>()).data;
  }
}
