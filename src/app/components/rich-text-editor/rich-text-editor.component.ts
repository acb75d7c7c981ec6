import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Input,
  NgZone,
  OnChanges,
  OnDestroy,
  ViewEncapsulation,
  inject,
} from '@angular/core';
import { ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import type { Jodit } from 'jodit/esm/jodit.js';
import { convertNoteToEditorFormat, convertNoteToStoredFormat } from '../../areas/notes/note-format';
import { ScriptSource, ScriptsService } from '../../areas/notes/scripts.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ScriptSelectionService } from '../script-selection/script-selection.service';

/** Edits a note or description with its formatting, as a control of a form. Its value is the note as it is stored. */
@Component({
  selector: 'rich-text-editor',
  template: '',
  styleUrl: './rich-text-editor.component.scss',
  // The styles must also reach the elements that the editor makes itself.
  encapsulation: ViewEncapsulation.None,
  host: { '[class.has-scripts]': 'hasScripts', '(focusin)': 'isUsed = true', '(input)': 'report()' },
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: RichTextEditorComponent, multi: true }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RichTextEditorComponent implements ControlValueAccessor, AfterViewInit, OnChanges, OnDestroy {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly translate = inject(TranslateService);
  private readonly toastService = inject(ToastService);
  private readonly scriptsService = inject(ScriptsService);
  private readonly scriptSelection = inject(ScriptSelectionService);

  /** What the text is, for those who can't see it. */
  @Input() label = '';

  /** The job, quote or task whose scripts can be inserted. */
  @Input() scripts?: ScriptSource;

  protected hasScripts = false;
  /** Whether somebody has been in the editor. Until then, any change is only its own tidying up. */
  protected isUsed = false;

  private editor?: Jodit;
  private note = '';
  private isDisabled = false;
  private isDestroyed = false;
  private onChange: (note: string) => void = () => {};
  private onTouched: () => void = () => {};

  async ngAfterViewInit(): Promise<void> {
    const { createEditor } = await import('./create-editor');
    if (this.isDestroyed) return;
    this.editor = this.zone.runOutsideAngular(() =>
      createEditor(this.element, {
        label: this.label,
        markup: convertNoteToEditorFormat(this.note),
        paste: convertNoteToEditorFormat,
        translate: text => this.translate.instant(text),
      }),
    );
    this.editor.setReadOnly(this.isDisabled);
    this.editor.e.on('insertScript', () => this.zone.run(() => this.insertScript()));
    this.editor.e.on('change', () => this.zone.run(() => this.report()));
    this.editor.e.on('blur', () => this.zone.run(() => this.onTouched()));
  }

  async ngOnChanges(): Promise<void> {
    const { scripts } = this;
    const hasScripts = !!scripts && (await this.scriptsService.hasScripts(scripts));
    if (scripts === this.scripts) this.hasScripts = hasScripts;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.editor?.destruct();
  }

  writeValue(note: string | null): void {
    // The editor would tidy up the same note again, and that would count as a change by whoever has been in it.
    if (this.note === (note ?? '')) return;
    this.note = note ?? '';
    if (!this.editor) return;
    const { isUsed } = this;
    this.isUsed = false;
    this.editor.value = convertNoteToEditorFormat(this.note);
    // The history belongs to the previous note, which "Undo" would bring back.
    this.editor.history.clear();
    this.isUsed = isUsed;
  }

  registerOnChange(onChange: (note: string) => void): void {
    this.onChange = onChange;
  }

  registerOnTouched(onTouched: () => void): void {
    this.onTouched = onTouched;
  }

  setDisabledState(isDisabled: boolean): void {
    this.isDisabled = isDisabled;
    this.editor?.setReadOnly(isDisabled);
  }

  /**
   * Reports the note at every letter. The editor's own event covers several letters at once, and "Save" may be tapped
   * before it comes.
   */
  protected report(): void {
    if (!this.isUsed) return;
    const note = convertNoteToStoredFormat(this.editor!.value);
    if (note === this.note) return;
    this.note = note;
    this.onChange(note);
  }

  private async insertScript(): Promise<void> {
    const scripts = await this.scriptsService.getScriptsWithValues(this.scripts!);
    if (!scripts.length) {
      const message = this.translate.instant('No scripts are available.');
      return this.toastService.presentToast(message, new ToastOptions(false, 'bottom'));
    }
    const { s: selection, editor } = this.editor!;
    const caret = selection.range;
    const chosen = await this.scriptSelection.chooseFromSheet(scripts);
    if (!chosen) return;
    // An empty note may have no caret yet. The script then goes to its beginning, not below its empty line.
    if (this.note) selection.selectRange(caret);
    else selection.setCursorIn(editor);
    selection.insertHTML(convertNoteToEditorFormat(chosen.script));
  }
}
