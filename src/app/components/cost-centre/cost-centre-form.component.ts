import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, booleanAttribute } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { ScriptSource } from '../../areas/notes/scripts.service';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { RichTextEditorComponent } from '../rich-text-editor/rich-text-editor.component';

/**
 * The type, the name and the description of a cost centre. If the section can be chosen as well, the page puts the
 * field for it between the tags.
 */
@Component({
  selector: 'cost-centre-form',
  templateUrl: './cost-centre-form.component.html',
  styleUrl: './cost-centre-form.component.scss',
  imports: [
    IonButton,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreFormComponent {
  /** Has the controls `heading` and `description`, and whatever the page adds. */
  @Input({ required: true }) form!: FormGroup;
  /** The name of the type. Empty if it must still be chosen. */
  @Input({ required: true }) type = '';
  @Input({ transform: booleanAttribute }) isTypeLabelled = false;
  @Input({ transform: booleanAttribute }) canChooseType = false;
  @Input({ required: true }) nameLabel = '';
  /** The name of the section, if it can't be changed. */
  @Input() sectionName = '';
  @Input() scripts?: ScriptSource;
  @Output() readonly typeTapped = new EventEmitter<Event>();
  @Output() readonly notesTapped = new EventEmitter<void>();
}
