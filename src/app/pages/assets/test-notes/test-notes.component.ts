import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { TruncatePipe } from '../../../components/truncate/truncate.pipe';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

/** The notes on a test. If they are too long for the row, a tap opens them. */
@Component({
  selector: 'test-notes',
  template: `
    @let isLong = notes.length > 147;
    <ion-item [button]="isLong" [detail]="isLong" (click)="isLong && openNotes()">
      <ion-label class="ion-text-wrap">
        <p>{{ 'Notes' | translate }}</p>
        <div>{{ notes ? (notes | truncate: 147) : ('No notes added.' | translate) }}</div>
      </ion-label>
    </ion-item>
  `,
  styles: 'div { white-space: pre-wrap }',
  imports: [IonItem, IonLabel, TranslatePipe, TruncatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TestNotesComponent {
  private readonly workNotesService = inject(WorkNotesService);

  @Input({ required: true }) notes = '';

  async openNotes(): Promise<void> {
    const { notes } = this;
    await this.workNotesService.open({ notes, isActivity: true, isReadOnly: true, contentFormatting: 'pre' });
  }
}
