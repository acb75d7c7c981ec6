import { Injectable, inject } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { NEVER, Observable, Subject, TimeoutError, first, startWith, switchMap, timer } from 'rxjs';
import { BACK_BUTTON_LOCK } from './back-button';

interface LoaderOptions {
  content?: string;
  /** How long the loader shows, in milliseconds. Without a duration it stays until it is dismissed. */
  duration?: number;
  cssClass?: string;
}

/** How long the loader shows the same text before it offers a "Back" button, in milliseconds. */
const PATIENCE = 10_000;
const LIST_CHECK_INTERVAL = 100;
const LIST_WAIT_LIMIT = 10_000;

/**
 * The app's one busy indicator. It stays when the page changes, so whoever shows it has to dismiss it in every case, a
 * failure included.
 */
@Injectable({ providedIn: 'root' })
export class LoadingService {
  private readonly controller = inject(LoadingController);
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);

  /** Set as soon as the loader is being made, so that two quick calls never make two. */
  private loader?: Promise<HTMLIonLoadingElement>;
  private readonly newText = new Subject<void>();
  /** Fails once the technician gives up waiting. Requests that start later behind the same loader then fail at once. */
  private wait = new Subject<never>();

  /**
   * Fails as soon as the technician gives up waiting behind the loader, which ends the requests that he waits for.
   * Without a loader it never fails.
   */
  get givenUp$(): Observable<never> {
    return this.loader ? this.wait : NEVER;
  }

  isShown(): boolean {
    return !!this.loader;
  }

  async present(options: LoaderOptions = {}): Promise<void> {
    if (this.loader) return;
    const creation = this.controller.create({
      spinner: 'circles',
      message: options.content || this.translate.instant('Please wait...'),
      duration: options.duration,
      cssClass: options.cssClass ?? 'fixedWidthLoader',
    });
    this.loader = creation;
    const wait = (this.wait = new Subject<never>());
    const loader = await creation;
    let giveUp = () => {};
    const wayBack = this.newText
      .pipe(
        startWith(undefined),
        switchMap(() => timer(PATIENCE, 1000)),
        first(() => wait.observed),
      )
      .subscribe(() => {
        giveUp = () => wait.error(new TimeoutError());
        this.addWayBack(loader, giveUp);
      });
    // Without this handler, the back button would change the page behind the loader.
    const backButton = this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => giveUp());
    void loader.onDidDismiss().then(() => {
      wayBack.unsubscribe();
      backButton.unsubscribe();
      this.forget(creation);
    });
    await loader.present();
  }

  private addWayBack(loader: HTMLIonLoadingElement, giveUp: () => void): void {
    const button = document.createElement('ion-button');
    Object.assign(button, { fill: 'outline', textContent: this.translate.instant('Back') });
    button.addEventListener('click', giveUp);
    loader.querySelector('.loading-wrapper')?.append(button);
  }

  async dismiss(): Promise<void> {
    const closing = this.loader;
    // Cleared before the loader has gone, so that the next one can appear while this one fades.
    this.loader = undefined;
    const loader = await closing;
    console.log('dismiss loading: ', loader?.message);
    await loader?.dismiss();
  }

  updateContent(text: string): void {
    this.newText.next();
    void this.loader?.then(loader => (loader.message = text));
  }

  async updateContentOrPresent(text: string): Promise<void> {
    if (this.loader) this.updateContent(text);
    else await this.present({ content: text });
  }

  /** Closes the loader once the page shows the list, whose rows carry the class. */
  async dismissAfterLoad(items: unknown[], className: string): Promise<void> {
    const loader = this.loader;
    if (items.length) await this.untilDrawn(className);
    if (loader === this.loader) await this.dismiss();
  }

  private forget(loader: Promise<HTMLIonLoadingElement>): void {
    if (this.loader === loader) this.loader = undefined;
  }

  private async untilDrawn(className: string): Promise<void> {
    let waited = 0;
    do {
      await new Promise(resolve => setTimeout(resolve, LIST_CHECK_INTERVAL));
      waited += LIST_CHECK_INTERVAL;
    } while (!document.getElementsByClassName(className).length && waited < LIST_WAIT_LIMIT);
  }
}
