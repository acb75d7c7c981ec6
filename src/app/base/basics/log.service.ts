import { Injectable, InjectionToken, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FileInfo } from '@capacitor/filesystem';
import { Platform } from '@ionic/angular/platform';
import { Observable, firstValueFrom } from 'rxjs';
import { formatDate } from './dates';
import { toLogText } from './log-text';

const DEFAULTS = {
  /** Whether the log tells the console about its own troubles. */
  enableMetaLogging: true,
  logToConsole: false,
  logDateFormat: 'yyyy-MM-dd HH:mm:ss.SSS',
  fileDateFormat: 'yyyy-MM-dd_HH-mm-ss-SSS',
  fileMaxLines: 500,
  /** In bytes. If the newest file is at least this large, the next start of the app begins a new one. */
  fileMaxSize: 1_000_000,
  /** In bytes. At the start of the app, the oldest files are deleted until the rest is no larger than this. */
  totalLogSize: 1_000_000,
  baseDir: 'Data',
  logDir: 'logs',
  logPrefix: 'log',
  devMode: false,
};

/**
 * What the log needs of `FileSystemPluginService`. `core.module.ts` hands it over, because `basics` may not import from
 * `device`.
 */
interface LogFiles {
  list$(path: string): Observable<{ files: FileInfo[] }>;
  readAsText$(path: string): Observable<{ data: string | Blob }>;
  appendFile$(path: string, text: string): Observable<unknown>;
  writeFile$(path: string, text: string): Observable<unknown>;
  deleteFile$(path: string): Observable<unknown>;
  mkdir$(path: string): Observable<unknown>;
}

export const LOG_FILES = new InjectionToken<LogFiles>('the files of the log');

type LoggingConfig = typeof DEFAULTS;

/** The app's diary: files on the device that a user can attach to a support request. A browser keeps none. */
@Injectable({ providedIn: 'root' })
export class LogService {
  private readonly platform = inject(Platform);
  private readonly fileSystem = inject(LOG_FILES);

  private config = DEFAULTS;
  private fileLoggerReady = false;
  private initFailed = false;
  private processing = false;
  private queue: string[] = [];
  private currentFile = '';
  private linesInFile = 0;

  getLoggingConfig(): LoggingConfig {
    return { ...DEFAULTS, fileMaxLines: 5000, fileMaxSize: 200_000, totalLogSize: 1_200_000 };
  }

  async init(config: Partial<LoggingConfig>): Promise<void> {
    await this.platform.ready();
    this.config = { ...DEFAULTS, ...config };
    this.fileLoggerReady = false;
    this.log('Initialising file logger');

    const isContinued = Capacitor.isNativePlatform() && (await this.openFile());
    if (!this.currentFile) {
      this.initFailed = true;
      this.queue = [];
      return;
    }
    this.fileLoggerReady = true;
    this.log(`File logger initialised at ${isContinued ? 'existing' : 'new'} file: ${this.currentFile}`);
  }

  log(text: string, error?: unknown, data?: unknown): void {
    let line = text;
    if (typeof error === 'string') line = ` #ERROR: ${text} error: ${error}`;
    else if (error != null) line = `#ERROR: ${text} error: ${toLogText(error)}`;
    if (typeof data === 'string') line += ` Data: ${data} `;
    else if (data != null) line += `Data: ${toLogText(data)}`;
    this.write(line);
  }

  err(text: string, detail?: unknown): void {
    this.write(`ERROR! ${text}${detail === undefined ? '' : `: ${toLogText(detail)}`}`, true);
  }

  logDev(text: string): void {
    if (this.config.devMode) this.log(`*DEBUG* ${text}`);
  }

  async getLogFiles(): Promise<FileInfo[]> {
    if (this.initFailed) {
      this.meta("Log never initialised so can't retrieve files");
      return [];
    }
    const { files } = await firstValueFrom(this.fileSystem.list$(this.config.logDir));
    if (!files.length) throw new Error('No log files');
    return files.sort(byName);
  }

  /** All log files as one text, each after a line break. */
  async getTheLogs(): Promise<string> {
    const files = await this.getLogFiles().catch(() => []);
    const texts = files.map(async ({ name }) => {
      const content = await this.attempt('read', this.fileSystem.readAsText$(this.pathOf(name)));
      return `\n${content?.data ?? ''}`;
    });
    return (await Promise.all(texts)).join('');
  }

  private write(text: string, isError = false): void {
    const line = `[${now(this.config.logDateFormat)}] ${text}`;
    if (this.config.logToConsole) console[isError ? 'error' : 'log'](line);
    if (this.initFailed) return this.meta('File logger init has failed! Message discarded');
    this.queue.push(`${line}\r\n`);
    if (!this.fileLoggerReady) return this.meta('File logger is not ready! Message left on queue');
    if (!this.processing) void this.writeQueue();
  }

  /** Writes one line after the other, so that the file has them in their order. */
  private async writeQueue(): Promise<void> {
    this.processing = true;
    while (this.fileLoggerReady && this.queue.length) {
      await this.attempt('append', this.fileSystem.appendFile$(this.pathOf(this.currentFile), this.queue.shift()!));
      if (++this.linesInFile >= this.config.fileMaxLines) await this.beginFile();
    }
    this.processing = false;
  }

  /**
   * Deletes the oldest files if the log is too large, and chooses the file to write to. Returns whether that is an
   * earlier one.
   */
  private async openFile(): Promise<boolean> {
    await firstValueFrom(this.fileSystem.mkdir$(this.config.logDir)).catch(() => {});
    const files = (await this.getLogFiles().catch(() => [])).filter(({ name }) =>
      name.startsWith(this.config.logPrefix),
    );
    let size = files.reduce((sum, file) => sum + file.size, 0);
    while (size > this.config.totalLogSize) {
      const { name, size: freed } = files.shift()!;
      await this.attempt('delete', this.fileSystem.deleteFile$(this.pathOf(name)));
      size -= freed;
    }
    const newest = files.at(-1);
    if (!newest || newest.size >= this.config.fileMaxSize) {
      await this.beginFile();
      return false;
    }
    this.currentFile = newest.name;
    return true;
  }

  /** Begins a new file. If that fails, the log goes on in the current one. */
  private async beginFile(): Promise<void> {
    const name = `${this.config.logPrefix}.${now(this.config.fileDateFormat)}.log`;
    if (!(await this.attempt('create', this.fileSystem.writeFile$(this.pathOf(name), '')))) return;
    this.currentFile = name;
    this.linesInFile = 0;
  }

  /**
   * Runs a file operation of the log. A failure is only written to the console, because whoever logs must not fail with
   * it.
   */
  private async attempt<T>(what: string, call$: Observable<T>): Promise<T | undefined> {
    try {
      return await firstValueFrom(call$);
    } catch (error) {
      this.meta(`Failed to ${what} a file in ${this.config.baseDir}/${this.config.logDir}: ${toLogText(error)}`);
      return undefined;
    }
  }

  private meta(text: string): void {
    if (this.config.enableMetaLogging) console.log(`**LOGGER_META**: ${text}`);
  }

  private pathOf(name: string): string {
    return `${this.config.logDir}/${name}`;
  }
}

const now = (pattern: string): string => formatDate(null, pattern.replace('yyyy', 'YYYY').replace('dd', 'DD'));
const byName = (a: FileInfo, b: FileInfo): number => a.name.localeCompare(b.name);
