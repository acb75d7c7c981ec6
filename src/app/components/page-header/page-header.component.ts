import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonBackButton, IonButtons, IonHeader, IonMenuButton, IonTitle, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';

/** The bar at the top of a page: the way back or the side menu, the title, and whatever buttons the page puts between the tags. */
@Component({
  selector: 'app-page-header',
  templateUrl: './page-header.component.html',
  imports: [IonBackButton, IonButtons, IonHeader, IonMenuButton, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageHeaderComponent {
  /** A translation key. */
  @Input({ required: true }) title = '';

  /** The first page of a module opens the side menu instead of leading back. */
  @Input() menu = false;
}
