import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import {
  RESPONSE_TYPE_SEVERAL,
  RESPONSE_TYPE_SINGLE,
  RESPONSE_TYPE_TEXT,
} from '../../../areas/audits/audit-question-node';
import { AuditQuestion, OfferedOption, RESPONSE_TYPE_FOLDER } from '../../../areas/audits/to-do-audit';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';

/** One question of an audit with its answers. Once it is answered, only the chosen ones are shown. */
@Component({
  selector: 'audit-question',
  templateUrl: './audit-question.component.html',
  styleUrl: './audit-question.component.scss',
  imports: [IonButton, IonCheckbox, IonIcon, IonTextarea, SafeHtmlPipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AuditQuestionComponent {
  @Input({ required: true }) question!: AuditQuestion;
  /** Whether an answer can name a hazard and its control measure. Otherwise only its first message shows. */
  @Input() isWorkMethod = false;

  /** The chosen option. Undefined stands for "Other". */
  @Output() readonly choose = new EventEmitter<OfferedOption | undefined>();
  @Output() readonly undo = new EventEmitter<void>();

  protected readonly type = {
    text: RESPONSE_TYPE_TEXT,
    single: RESPONSE_TYPE_SINGLE,
    several: RESPONSE_TYPE_SEVERAL,
    folder: RESPONSE_TYPE_FOLDER,
  };

  protected get chosen(): OfferedOption[] {
    const { answer, options } = this.question;
    return [answer].flat().flatMap(index => options[Number(index)] ?? []);
  }
}
