import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';

type Handler = (next: () => void) => unknown;

/**
 * Presses the device's back button, which runs the handler with the highest priority, and among equals the one
 * registered last.
 */
export function pressBackButton(): void {
  const handlers: { priority: number; handler: Handler }[] = [];
  const register = (priority: number, handler: Handler) => handlers.unshift({ priority, handler });
  // An event on the document would also reach handlers that earlier tests have left there.
  TestBed.inject(Platform).backButton.next({ register });
  handlers.sort((a, b) => b.priority - a.priority)[0].handler(() => {});
}
