import { inject } from '@angular/core';
import { AssetMessagesService } from './services/assets/asset-messages.service';

/** Each area tells the queue what becomes of its messages as soon as its service is made. */
export function registerMessageHandlers(): void {
  inject(AssetMessagesService);
}
