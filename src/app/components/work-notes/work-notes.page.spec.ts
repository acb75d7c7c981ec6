import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { WorkNotesInputs } from './work-notes';
import { WorkNotesPage } from './work-notes.page';

describe('WorkNotesPage', () => {
  async function open(inputs: WorkNotesInputs, version?: string) {
    TestBed.configureTestingModule({ providers: [withSqlite()] });
    vi.spyOn(TestBed.inject(ConfigService), 'getTarvexVersion').mockResolvedValue(version);
    const page = TestBed.createComponent(WorkNotesPage);
    page.componentInstance.inputs = inputs;
    page.autoDetectChanges();
    await page.whenStable();
    return page.nativeElement as HTMLElement;
  }
  const shown = (page: HTMLElement) => [
    page.querySelector('ion-title')!.textContent,
    page.querySelector('ion-header ion-button')!.textContent!.trim(),
    page.querySelector('rich-text-editor, ion-textarea, ion-card')!.localName,
  ];

  it.each<[string, WorkNotesInputs, string | undefined, string[]]>([
    ['a work note', {}, '21.1', ['Work notes', 'Save', 'rich-text-editor']],
    ['a work note of an older server', {}, '20.2.4', ['Work notes', 'Done', 'ion-textarea']],
    ['a work note of an unknown server', {}, undefined, ['Work notes', 'Save', 'rich-text-editor']],
    ['an activity’s note of an older server', { isActivity: true }, '20.2.4', ['Notes', 'Save', 'rich-text-editor']],
    ['a note to read', { isReadOnly: true, title: 'Leak' }, '21.1', ['Leak', 'Done', 'ion-card']],
  ])('shows %s', async (_, inputs, version, expected) => expect(shown(await open(inputs, version))).toEqual(expected));

  it.each([
    ['what was half-typed when the app ended', 'Leak', 'Leak under the sink'],
    ['that and what the office has written since', 'Leak\nGate 1234', 'Leak under the sink\nGate 1234'],
  ])('goes on with %s, and says that it was changed', async (_, notes, merged) => {
    const close = vi.spyOn(ModalController.prototype, 'dismiss').mockResolvedValue(true);
    const inputs = { notes, unsavedId: 'note 1' };
    await open(inputs);
    await TestBed.inject(UnsavedInputService).keep('note 1', { before: 'Leak', typed: 'Leak under the sink' });
    for (const expected of [
      { notes: merged, notesHasChanged: true },
      { notes, notesHasChanged: false },
    ]) {
      const page = TestBed.createComponent(WorkNotesPage);
      page.componentInstance.inputs = inputs;
      page.autoDetectChanges();
      await page.whenStable();
      await page.componentInstance['closeWorkNotesModal']();
      expect(close).toHaveBeenLastCalledWith(expected);
    }
  });
});
