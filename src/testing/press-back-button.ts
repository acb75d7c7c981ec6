import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';

type Handler = (next: () => void) => unknown;

/** The device's back button runs the handler with the highest priority; of equals the last. */
export function pressBackButton(): void {
  const handlers: { priority: number; handler: Handler }[] = [];
  const register = (priority: number, handler: Handler) => handlers.unshift({ priority, handler });
  // Not through the document, where tests before have left theirs.
  TestBed.inject(Platform).backButton.next({ register });
  handlers.sort((a, b) => b.priority - a.priority)[0].handler(() => {});
}
