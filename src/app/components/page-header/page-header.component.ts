import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, inject } from '@angular/core';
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

defineCustomElement();

/**
 * The bar at the top of a page, with the buttons that stand between its tags. A toolbar there becomes a second bar. The
 * selector is Ionic's own header element, because only a direct child of the page moves along with it.
 */
@Component({
  selector: 'ion-header[heading]',
  templateUrl: './page-header.component.html',
  styleUrl: './page-header.component.scss',
  imports: [IonBackButton, IonButton, IonButtons, IonIcon, IonMenuButton, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageHeaderComponent {
  /** The title, as a translation key. */
  @Input({ required: true }) heading = '';

  /** The second line: whom the page is about, and its number. */
  @Input() about = '';
  @Input() reference = '';

  /**
   * Whether the page shows its details, which a tap on the title opens and closes. Undefined for a page without
   * details.
   */
  @Input() areDetailsShown?: boolean;
  @Output() readonly areDetailsShownChange = new EventEmitter<boolean>();

  /** Whether the bar has the side menu instead of the way back, as on the first page of a module. */
  @Input() menu = false;

  /** Whether nothing leads back, because what came before is over. */
  @Input() isFinal = false;

  /** The text of the button that closes a window, as a translation key. A page has the way back instead. */
  @Input() close = '';

  /**
   * The technician wants to leave. A page that listens leads back itself, because it may have something to ask first.
   * The phone's back button emits this, too, even if the page shows no arrow.
   */
  @Output() readonly back = new EventEmitter<void>();

  protected readonly modalController = inject(ModalController);

  constructor() {
    onBackButton(next => (this.back.observed ? this.back.emit() : next()));
  }
}
