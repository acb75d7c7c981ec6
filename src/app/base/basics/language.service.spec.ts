import { TestBed } from '@angular/core/testing';
import { TranslateLoader, TranslateService, TranslationObject, provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { LanguageService } from './language.service';

describe('LanguageService', () => {
  const files: Record<string, Subject<TranslationObject>> = {};
  const getTranslation = (language: string) => (files[language] = new Subject());
  const arrives = async (language: string) => {
    await vi.waitFor(() => expect(files[language]).toBeDefined());
    files[language].next({ Labour: `Labour in ${language}` });
    files[language].complete();
  };
  const fails = async (language: string) => {
    await vi.waitFor(() => expect(files[language]).toBeDefined());
    files[language].error(new Error('404'));
  };

  beforeEach(() => {
    for (const language of Object.keys(files)) delete files[language];
    TestBed.configureTestingModule({
      providers: [provideTranslateService({ loader: { provide: TranslateLoader, useValue: { getTranslation } } })],
    });
  });

  it.each([
    ['the last selection wins', ['en_AU', 'de_DE', 'fr_FR'], [], 'fr_FR'],
    ['the last one wins when it was read before', ['en_AU', 'de_DE', 'en_AU'], [], 'en_AU'],
    ['an unknown language leaves the one before it', ['en_AU', 'de_DE', 'xx_XX'], ['xx_XX'], 'de_DE'],
    ['nothing readable leaves the texts themselves', ['xx_XX'], ['xx_XX'], undefined],
  ])('%s', async (_, selections, unreadable, inForce) => {
    const service = TestBed.inject(LanguageService);
    const selected = selections.map(language => service.use(language));
    for (const language of new Set(selections)) await (unreadable.includes(language) ? fails : arrives)(language);
    await Promise.all(selected);
    const text = TestBed.inject(TranslateService).instant('Labour');
    expect(text).toBe(inForce ? `Labour in ${inForce}` : 'Labour');
    if (inForce) expect(document.documentElement.lang).toBe(inForce.replace('_', '-'));
  });
});
