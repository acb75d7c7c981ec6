import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';

/** The priority with which the back button is blocked: above the handlers of pages and modals. */
export const BACK_BUTTON_LOCK = 9999;
/** The priority of a page's own handler: below that of anything that opens over the page. */
const BACK_BUTTON = 10;

/**
 * Lets a page handle the phone's back button while no other page lies over it. The page calls this while it is
 * constructed.
 */
export function onBackButton(press: (next: () => void) => unknown): void {
  const router = inject(Router);
  const { url } = router;
  const backButton = inject(Platform).backButton.subscribeWithPriority(BACK_BUTTON, next =>
    router.url === url ? void press(next) : next(),
  );
  inject(DestroyRef).onDestroy(() => backButton.unsubscribe());
}
