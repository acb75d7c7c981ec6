import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';
import { LoadingService } from '../basics/loading.service';
import { LogService } from '../basics/log.service';
import { ToastOptions, ToastService } from '../basics/toast.service';
import { translatable } from '../basics/translatable';
import { NetworkService } from '../device/network.service';

/** The length of a full page of the server's answer. After a full page there may be more. */
const FOUND_A_PAGE = 20;

const FAILURE = translatable('Something went wrong. Please try again later.');

/** Searches for the records that a list offers: on the server, or on this device if the server can't be asked. */
export abstract class RecordSearch<Found> {
  private readonly loadingService = inject(LoadingService);
  protected readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  protected readonly toastService = inject(ToastService);
  protected readonly translate = inject(TranslateService);

  searchTerm = '';
  results: Found[] = [];
  /** Whether an answer is still to come. True from the beginning. */
  isLoading = true;
  /** Whether the results come from this device. */
  isLocal = false;
  hasMore = false;
  /** Whether the last search failed, so that the technician can try again. */
  hasFailed = false;

  private pageNo = 1;
  /** Stands for the latest search. An answer to an earlier one comes too late and is ignored. */
  private awaited?: object;
  private typing?: ReturnType<typeof setTimeout>;

  /** A page of what the server finds. The first page has number 1. */
  protected abstract findOnServer(term: string, page: number): Promise<Found[]>;

  /** Finds records on this device: at most `count` of them, beginning at `from`. */
  protected abstract findStored(term: string, from: number, count: number): Promise<Found[]>;

  /** Tells the technician that the server has found nothing, or nothing more. */
  protected abstract tellNone(isTyped: boolean): void;

  /** Finds records that the server doesn't know yet. */
  protected async findUnsent(_term: string): Promise<Found[]> {
    return [];
  }

  /** Whether the server is asked. Otherwise this device holds all records. */
  protected isOnServer(): boolean {
    return true;
  }

  /** Whether this device holds such records at all. Otherwise only the server has them. */
  protected isStored(): boolean {
    return true;
  }

  /** For every change of the text. The server is asked once the technician pauses. */
  type(term: string): void {
    this.stop();
    const isOnServer = this.isOnServer();
    if (this.isLocal || !isOnServer) void this.searchLocally(term);
    if (isOnServer) this.typing = setTimeout(() => void this.search(term, true), environment.FORMS_DEBOUNCE_DELAY);
  }

  async search(term = this.searchTerm, isTyped = false): Promise<void> {
    // Without a network, results from the server stay if this device has nothing to put in their place.
    if (!this.isStored() && this.results.length && !(await this.networkService.ensureOnline())) return;
    this.stop();
    if (!this.isOnServer()) return this.searchLocally(term);
    this.searchTerm = term;
    this.pageNo = 1;
    // Results from this device stay until the server answers.
    if (!this.isLocal) this.results = [];
    await this.askServer(isTyped);
  }

  async showMore(): Promise<void> {
    if (this.isLocal) await this.showStored((this.awaited = {}), this.results);
    else await this.askServer();
  }

  /** Shows a text at the bottom of the page, so that the search field stays free. */
  protected tell(text: string): void {
    void this.toastService.presentToast(this.translate.instant(text), new ToastOptions(false, 'bottom'));
  }

  /** Cancels the search that is under way, and the one that waits for a pause in typing. */
  stop(): void {
    clearTimeout(this.typing);
    this.awaited = undefined;
  }

  /** Downloads everything that belongs to a result. If that isn't possible now, the technician is told. */
  protected async download<Whole>(
    content: string,
    ask: () => Promise<Whole | null | undefined>,
  ): Promise<Whole | undefined> {
    if (!(await this.isOnline())) {
      void this.networkService.showOfflineToast();
      // Shows what can be opened without a network.
      await this.search();
      return undefined;
    }
    await this.loadingService.present({ content });
    try {
      const whole = await ask();
      if (whole === null)
        void this.toastService.presentToast(this.translate.instant(FAILURE), ToastOptions.untilClosed());
      return whole ?? undefined;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async searchLocally(term: string): Promise<void> {
    const awaited = (this.awaited = {});
    this.searchTerm = term;
    // Set at once, so that the technician searches this device if he goes on typing meanwhile.
    this.isLocal = true;
    await this.showStored(awaited, []);
  }

  private isOnline(): Promise<boolean> {
    return firstValueFrom(this.networkService.isOnline$);
  }

  private async askServer(isTyped = false): Promise<void> {
    const awaited = (this.awaited = {});
    this.hasFailed = false;
    if (!(await this.isOnline())) {
      if (!this.isStored()) void this.networkService.showOfflineToast();
      return this.doWithoutServer();
    }
    this.isLoading = true;
    try {
      const [unsent, found] = await Promise.all([
        this.pageNo > 1 ? this.results : this.findUnsent(this.searchTerm),
        this.findOnServer(this.searchTerm, this.pageNo),
      ]);
      if (awaited !== this.awaited) return;
      this.results = [...unsent, ...found];
      this.isLocal = false;
      this.isLoading = false;
      this.hasMore = found.length === FOUND_A_PAGE;
      if (found.length) this.pageNo++;
      else this.tellNone(isTyped);
    } catch (error) {
      if (awaited !== this.awaited) return;
      this.logService.err('The search on the server failed.', error);
      await this.doWithoutServer();
    }
  }

  private async doWithoutServer(): Promise<void> {
    if (this.isStored()) return this.searchLocally(this.searchTerm);
    this.isLoading = false;
    this.hasFailed = true;
  }

  private async showStored(awaited: object, shown: Found[]): Promise<void> {
    const size = environment.INFINITE_SCROLLING_SIZE;
    const found = await this.findStored(this.searchTerm.trim(), shown.length, size + 1).catch(error => {
      this.logService.err("What this device holds can't be searched.", error);
      return [];
    });
    if (awaited !== this.awaited) return;
    this.results = [...shown, ...found.slice(0, size)];
    this.hasMore = found.length > size;
    this.isLoading = false;
  }
}
