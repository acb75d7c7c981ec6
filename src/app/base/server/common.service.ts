import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { Subscription } from 'rxjs';
import { BACK_BUTTON_LOCK } from '../basics/back-button';
import { fromServer } from '../store/from-server';
import { ServerRecord } from '../store/server-record';
import { ModelClass } from '../store/table-types';
import { ConfigService } from './config.service';
import { UserService } from './user.service';

const NOT_IN_FILE_NAMES = '/\\:*?"<>|';

/** Small helpers of many pages: texts and markup, file names, versions, the back button. */
@Injectable({ providedIn: 'root' })
export class CommonService {
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);

  private readonly backButtonLocks: Subscription[] = [];

  /** Lets only digits be typed into a field. */
  filterInvalidChars(event: KeyboardEvent): void {
    if (!/\d/.test(event.key)) event.preventDefault();
  }

  /** Removes the last typed character if a file name may not contain it. */
  sanitizeFileName(event: Event): void {
    const field = event.target as HTMLInputElement;
    if (field.value && NOT_IN_FILE_NAMES.includes(field.value.at(-1)!)) field.value = field.value.slice(0, -1);
  }

  /**
   * Whether a file name is valid. Takes the name without its extension. Each dot needs a character of its own on both
   * sides: "ab.cd.ef" is valid, "a.b.c" and ".a" are not.
   */
  validateFileName(name?: string | null): boolean {
    return !!name?.trim() && name !== '0' && /^([^.]|[^.]\.[^.])+$/.test(name);
  }

  sanitizeNumber<T extends number | string | null | undefined>(value: T): T | number {
    return value && value !== '0' ? parseInt(String(value).replace(/\D/g, ''), 10) : value;
  }

  /**
   * Escapes a text for a LIKE pattern with the escape character "!". The pattern is passed as a parameter, so nothing
   * else has to be escaped.
   */
  santiseSqliteSearString(text: string): string {
    return text.replace(/[!_%{}[\]]/g, '!$&').trim();
  }

  stripTags(text: string): string {
    return text.replace(/<[^>]*>/g, '');
  }

  br2nl(text: string): string {
    return text.replace(/<br\s*\/?>|<\/div>|<\/li>/gi, '\r\n');
  }

  replaceHtmlSpace(text: string): string {
    return text.replaceAll('&nbsp;', ' ');
  }

  convertHtml2text(markup: string): string {
    return this.stripTags(this.br2nl(this.replaceHtmlSpace(markup)));
  }

  escapeHtml(text: string): string {
    return text.replace(/[\u00a0-\u9999<>&]/g, character => `&#${character.charCodeAt(0)};`).replaceAll(' ', '&nbsp;');
  }

  nl2br(text: string): string {
    return text.replaceAll('\n', '<br>');
  }

  /** Plain text as markup. The last of several blanks is an ordinary one, at which a line can end. */
  makeHtmlSafeTextWithNewLines(text: string): string {
    return this.nl2br(this.escapeHtml(text)).replace(/&nbsp;(?!&nbsp;)/g, ' ');
  }

  /** The markup of a note, to be shown through the `safeHtml` pipe. Null if the note is empty. */
  cleanNote(note?: string | null): string | null {
    return note || null;
  }

  getKeyValues<T, K extends keyof T>(records: T[], field: K): T[K][] {
    return records.map(record => record[field]);
  }

  /**
   * Adds to each record of the first list the fields of its match in the second list. The match is the first record
   * that has the same value in one of the two keys.
   */
  arraysMergeOnKey<A extends object, B extends object>(
    first: A[],
    second: B[],
    key: keyof A & keyof B,
    secondKey: keyof A & keyof B,
  ): (A & Partial<B>)[] {
    return first.map(record => {
      const match = second.find(other =>
        [key, secondKey].some(name => record[name] != null && (record[name] as unknown) === other[name]),
      );
      return { ...record, ...match };
    });
  }

  /** Replaces the server's records in the list by model objects. */
  mapAPIdata<T extends object>(model: ModelClass<T>, records: (ServerRecord | null | undefined)[]): T[] {
    records.forEach((record, index) => {
      if (record) records[index] = fromServer(model, record);
    });
    return records as T[];
  }

  /** The extension of a file name with its point, such as ".pdf". */
  getFileExtension(fileName: string): string {
    return /\.[^.]*$/.exec(fileName)?.[0] ?? '';
  }

  /** The heading of a project's variation cost centres. */
  async getCostCenterTypeTitle(): Promise<string> {
    const hasChangeOrders = (await this.configService.isUSBuild()) || (await this.configService.isUKBuild());
    return this.translate.instant(hasChangeOrders ? 'Change orders' : 'Variations');
  }

  async isMobileAPIVersionGTE(required: string): Promise<boolean> {
    return this.userService.compareVersion(required, await this.userService.getMobileAPIVersion()) === 1;
  }

  sleep(milliseconds: number): Promise<void> {
    return new Promise(resolve => setTimeout(resolve, milliseconds));
  }

  eventFunction(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
  }

  /** While a modal is open, the device's back button does nothing. Each lock is taken back when its modal closes. */
  disableHardwareBackButton(): void {
    this.backButtonLocks.push(this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => {}));
  }

  enableHardwareBackButton(): void {
    this.backButtonLocks.pop()?.unsubscribe();
  }
}
