import { ScriptSource } from '../../areas/notes/scripts.service';

/** The note, and whose scripts can be inserted into it. */
export interface WorkNotesInputs extends ScriptSource {
  notes?: string | null;
  /** Else that of work notes or of an activity's notes. */
  title?: string;
  /** The note is that of an activity. */
  isActivity?: boolean;
  isReadOnly?: boolean;
  /** Under which what is half-typed outlives the end of the app. */
  unsavedId?: string;
  /** How a note that is only read is shown: "pre" for plain text. */
  contentFormatting?: 'html' | 'pre';
}

export interface WorkNotes {
  notes: string;
  /** Somebody was in the editor, or the text is another one. */
  notesHasChanged: boolean;
}
