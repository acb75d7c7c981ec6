import { ChangeDetectionStrategy, Component, Input, OnInit, ViewChild, inject } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ScriptsService } from '../../areas/notes/scripts.service';
import { asMarkup, mergeNotes } from '../../base/basics/notes';
import { translatable } from '../../base/basics/translatable';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { RichTextEditorComponent } from '../rich-text-editor/rich-text-editor.component';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';
import { ScriptSelectionService } from '../script-selection/script-selection.service';
import { WorkNotes, WorkNotesInputs } from './work-notes';

/** The first server version with formatted work notes. Older ones keep them as plain text. */
const FORMATTED_NOTES = '20.2.5';

/** The window that `WorkNotesService` opens. */
@Component({
  selector: 'page-worknotes',
  templateUrl: './work-notes.page.html',
  styleUrl: './work-notes.page.scss',
  imports: [
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonTextarea,
    PageHeaderComponent,
    ReactiveFormsModule,
    RichTextEditorComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class WorkNotesPage implements OnInit {
  private readonly modalController = inject(ModalController);
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);
  private readonly scriptsService = inject(ScriptsService);
  private readonly scriptSelection = inject(ScriptSelectionService);
  private readonly unsavedInput = inject(UnsavedInputService);

  @Input({ required: true }) inputs!: WorkNotesInputs;

  @ViewChild(IonTextarea) private readonly textarea!: IonTextarea;

  protected title = '';
  protected markup = '';
  protected readonly description = new FormControl('', { nonNullable: true });
  protected useWysiwyg?: boolean;
  protected hasScripts = false;
  protected notesHasChanged = false;

  async ngOnInit(): Promise<void> {
    const { notes, title, isActivity, isReadOnly, unsavedId } = this.inputs;
    this.title = title || translatable(isActivity ? 'Notes' : 'Work notes');
    this.markup = asMarkup(notes ?? '');
    this.description.setValue(notes ?? '');
    this.description.valueChanges.subscribe(() => (this.notesHasChanged = true));
    if (isReadOnly) return;
    if (unsavedId) await this.unsavedInput.keepForm(unsavedId, this.description, mergeNotes);
    this.useWysiwyg = isActivity || (await this.areNotesFormatted());
    if (!this.useWysiwyg) this.hasScripts = await this.scriptsService.hasScripts(this.inputs);
  }

  protected async closeWorkNotesModal(): Promise<void> {
    const result: WorkNotes = { notes: this.description.value, notesHasChanged: this.notesHasChanged };
    await this.modalController.dismiss(result);
    if (this.inputs.unsavedId) await this.unsavedInput.forget(this.inputs.unsavedId);
  }

  /** Inserts a script into the plain text, in place of what is selected there. */
  protected async insertScript(event: Event): Promise<void> {
    const scripts = await this.scriptsService.getScriptsWithValues(this.inputs);
    const script = await this.scriptSelection.chooseBeside(event, scripts);
    if (!script) return;
    const field = await this.textarea.getInputElement();
    field.setRangeText(this.scriptsService.asPlainText(script.script), field.selectionStart, field.selectionEnd, 'end');
    this.description.setValue(field.value);
    field.focus();
  }

  private async areNotesFormatted(): Promise<boolean> {
    const version = await this.configService.getTarvexVersion();
    return version === undefined || this.userService.compareVersion(FORMATTED_NOTES, version) === 1;
  }
}
