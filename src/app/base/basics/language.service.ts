import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { EventService } from './event.service';
import { LogService } from './log.service';

export const DEFAULT_LANGUAGE = 'en_AU';

@Injectable({ providedIn: 'root' })
export class LanguageService {
  private readonly translate = inject(TranslateService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);

  private selection = Promise.resolve();

  /** Selects a language for the whole app. */
  setLanguage(language?: string): void {
    this.eventService.publish('EVENT_TRANSLATION_CHANGE_LANGUAGE', language || DEFAULT_LANGUAGE);
  }

  /**
   * Loads the texts of a language. Selections are handled one after another, so that the last one wins. If a file can't
   * be read, the previous language stays.
   */
  use(language: string): Promise<void> {
    this.selection = this.selection.then(() => this.load(language));
    return this.selection;
  }

  private async load(language: string): Promise<void> {
    try {
      await firstValueFrom(this.translate.use(language));
      document.documentElement.lang = language.replace('_', '-');
    } catch (error) {
      this.logService.err(`The texts of ${language} could not be read.`, error);
    }
  }
}
