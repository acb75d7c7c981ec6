import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';

/** For a page that has its own way back: below the priority of whatever opens over it. */
export const BACK_BUTTON = 10;
/** Above the handlers of pages and modals. */
export const BACK_BUTTON_LOCK = 9999;

/** For a page in tabs, which don't tell it when another page lies over them. Called while the page is made. */
export function onBackButton(goBack: () => unknown): void {
  const router = inject(Router);
  const { url } = router;
  const backButton = inject(Platform).backButton.subscribeWithPriority(BACK_BUTTON, next =>
    router.url === url ? void goBack() : next(),
  );
  inject(DestroyRef).onDestroy(() => backButton.unsubscribe());
}
