/*
 * Shows the rich text editor with a sample text, and opens the work notes window for a job from
 * the phone's storage. The job is fetched once at the start; after that open hands its notes to
 * the window and takes changed notes back into the same object.
 */
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';
import { WorkNotesInputs } from '../../../components/work-notes/work-notes';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

@Component({
  selector: 'gallery-notes',
  templateUrl: './notes.component.html',
  imports: [IonItem, IonLabel, IonList, IonListHeader, ReactiveFormsModule, RichTextEditorComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryNotesComponent implements OnInit {
  private readonly jobsService = inject(JobsService);
  private readonly workNotesService = inject(WorkNotesService);

  /**
   * Markup with an inline style and two blocks, to see what the editor makes of each.
   */
  readonly description = new FormControl(
    '<div>Replace the <b style="color: red">tank</b>.</div><div>Call before.</div>',
  );
  readonly scripts = {
    inputScripts: [{ scriptName: 'Delivery', script: '<div>Leave it at the <b>back door</b>.</div>' }],
  };

  /** Any job that is stored on the phone. Undefined until somebody has logged in. */
  job?: Job;

  async ngOnInit(): Promise<void> {
    // Any job will do, so the first one found is taken.
    this.job = await this.jobsService.get({ returnFirst: true });
  }

  async open(job: Job, inputs: WorkNotesInputs = {}): Promise<void> {
    // The inputs are spread last, so notes given there win over those of the job.
    const result = await this.workNotesService.open({ notes: job.notes, ...inputs });
    // The result can be missing, and then the notes stay as they are. Changed notes are set on the
    // object in memory; this method does not store them.
    if (result?.notesHasChanged) job.notes = result.notes;
  }
}
