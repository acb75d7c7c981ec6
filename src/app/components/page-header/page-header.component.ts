import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, Input, Output, inject } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { defineCustomElement } from '@ionic/core/components/ion-header.js';
import { TranslatePipe } from '@ngx-translate/core';
import { onBackButton } from '../../base/basics/back-button';
import { DOUBLE_TAP } from '../../base/basics/double-tap';

defineCustomElement();

/**
 * The bar at the top of a page: the way back or the side menu, the title, and whatever buttons the page puts between the
 * tags. A toolbar there becomes a second bar. It is Ionic's own header element, for Ionic moves only a header that is the
 * page's child along with the page.
 */
@Component({
  selector: 'ion-header[heading]',
  templateUrl: './page-header.component.html',
  styleUrl: './page-header.component.scss',
  imports: [IonBackButton, IonButton, IonButtons, IonIcon, IonMenuButton, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageHeaderComponent {
  /** A translation key. */
  @Input({ required: true }) heading = '';

  /** The second line: whom the page is about, and its number. */
  @Input() about = '';
  @Input() reference = '';

  /** Where it is known, a tap on the title shows or hides more about it. */
  @Input() areDetailsShown?: boolean;
  @Output() readonly areDetailsShownChange = new EventEmitter<boolean>();

  /** The first page of a module opens the side menu instead of leading back. */
  @Input() menu = false;

  /** What came before is over, and nothing leads back to it. */
  @Input() isFinal = false;

  /** A window has a button that closes it instead: its text, a translation key. */
  @Input() close = '';

  /**
   * Whoever listens leads back himself: a page that may first have something to ask, or a window that closes. The phone's
   * back button asks for the same, also where no arrow shows.
   */
  @Output() readonly back = new EventEmitter<void>();

  protected readonly modalController = inject(ModalController);

  constructor() {
    onBackButton(next => (this.back.observed ? this.back.emit() : next()));
    let leftAt = -Infinity;
    // While the page moves away its button is still there, and would leave the next page as well.
    const leaveOnce = (event: Event) => {
      if (!(event.target as Element).closest('[data-back]')) return;
      if (event.timeStamp - leftAt < DOUBLE_TAP) event.stopPropagation();
      else leftAt = event.timeStamp;
    };
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener('click', leaveOnce, true);
  }
}
