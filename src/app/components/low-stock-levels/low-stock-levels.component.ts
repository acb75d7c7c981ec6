import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { LowStockLevel } from '../../base/server/user';
import { PageHeaderComponent } from '../page-header/page-header.component';

/** A window with the items that the technician's storage device runs out of. */
@Component({
  selector: 'app-low-stock-levels',
  templateUrl: './low-stock-levels.component.html',
  styleUrl: '../window-table.scss',
  imports: [IonContent, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LowStockLevelsComponent {
  @Input() lowStockLevels: LowStockLevel[] = [];
}
