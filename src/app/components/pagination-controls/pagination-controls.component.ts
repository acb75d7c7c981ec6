import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { NgxPaginationModule } from 'ngx-pagination';

/** Buttons that turn the pages of a list, for the footer below it. The `paginate` pipe divides the list. */
@Component({
  selector: 'app-pagination-controls',
  templateUrl: './pagination-controls.component.html',
  styleUrl: './pagination-controls.component.scss',
  imports: [IonButton, IonIcon, NgxPaginationModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PaginationControlsComponent {
  /** The id of the list, if the page has several. */
  @Input() id?: string;
  @Input() maxSize = 7;
  @Input() screenReaderPaginationLabel = 'Pagination';

  @Output() readonly pageChange = new EventEmitter<number>();
  /** The list has become too short for the page that shows. Emits the number of the last page that is left. */
  @Output() readonly pageBoundsCorrection = new EventEmitter<number>();
}
