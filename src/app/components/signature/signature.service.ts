import { Injectable, inject } from '@angular/core';
import { WindowService } from '../../base/basics/window.service';
import { SignaturePage } from './signature.page';

@Injectable({ providedIn: 'root' })
export class SignatureService {
  private readonly windowService = inject(WindowService);

  /**
   * Lets somebody sign on the screen. Gives the signature as the data URL of a PNG, or null if an empty pad was saved.
   * If the window was closed without "Save", gives `before`.
   */
  async sign(before?: string | null): Promise<string | null> {
    const drawing = await this.windowService.open<string | null>(SignaturePage);
    return drawing === undefined ? (before ?? null) : drawing;
  }
}
