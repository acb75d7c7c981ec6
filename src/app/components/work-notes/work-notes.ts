import { ScriptSource } from '../../areas/notes/scripts.service';

/** The note, and whose scripts can be inserted into it. */
export interface WorkNotesInputs extends ScriptSource {
  notes?: string | null;
  /** The title of the window. Without it, that is "Work notes", or "Notes" for an activity. */
  title?: string;
  /** Whether the note belongs to an activity. */
  isActivity?: boolean;
  isReadOnly?: boolean;
  /** The key under which a half-typed note is kept, in case the phone ends the app. */
  unsavedId?: string;
  /** The format of a read-only note: "pre" for plain text, otherwise markup. */
  contentFormatting?: 'html' | 'pre';
}

export interface WorkNotes {
  notes: string;
  /** Whether the text has changed, or somebody was at least in the editor. */
  notesHasChanged: boolean;
}
