import { Injectable, inject } from '@angular/core';
import { WindowService } from '../../base/basics/window.service';
import { SignaturePage } from './signature.page';

@Injectable({ providedIn: 'root' })
export class SignatureService {
  private readonly windowService = inject(WindowService);

  /**
   * Lets somebody sign on the screen. Gives the drawing as the data URL of a PNG, null when an empty pad was saved, and
   * the signature from before when nothing was.
   */
  async sign(before?: string | null): Promise<string | null> {
    const drawing = await this.windowService.open<string | null>(SignaturePage);
    return drawing === undefined ? (before ?? null) : drawing;
  }
}
