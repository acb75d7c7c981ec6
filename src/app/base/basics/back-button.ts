import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';

/** Above the handlers of pages and modals. */
export const BACK_BUTTON_LOCK = 9999;
/** Below whatever opens over a page. */
const BACK_BUTTON = 10;

/** Called while a page is made, which takes the phone's back button whenever no other page lies over it. */
export function onBackButton(press: (next: () => void) => unknown): void {
  const router = inject(Router);
  const { url } = router;
  const backButton = inject(Platform).backButton.subscribeWithPriority(BACK_BUTTON, next =>
    router.url === url ? void press(next) : next(),
  );
  inject(DestroyRef).onDestroy(() => backButton.unsubscribe());
}
