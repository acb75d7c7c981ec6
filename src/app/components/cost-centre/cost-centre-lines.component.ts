import { DecimalPipe, NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, booleanAttribute } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { LabourWarningComponent } from './labour-warning.component';

export interface CostCentreLine<Item> {
  id: number | string;
  item: Item;
  qty: number;
  name: string;
  price: string;
}

/** The items and the labour of a cost centre. Whatever stands between the tags follows the labour. */
@Component({
  selector: 'cost-centre-lines',
  templateUrl: './cost-centre-lines.component.html',
  styleUrl: './cost-centre-lines.component.scss',
  imports: [
    DecimalPipe,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonToggle,
    LabourWarningComponent,
    NgTemplateOutlet,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreLinesComponent<Item> {
  @Input({ required: true }) heading = '';
  @Input({ required: true }) items: CostCentreLine<Item>[] = [];
  /** Whether the cost centre has no items at all, not even some that `items` leaves out. */
  @Input() isEmpty = false;
  /** How the quantities of the items are written, as for the pipe `number`. */
  @Input() digits = '1.0-2';
  @Input({ required: true }) labour: CostCentreLine<Item>[] = [];
  @Input() autoCalcLabor = false;
  /** Whether the billed hours differ from the hours worked. */
  @Input({ transform: booleanAttribute }) isTimeDifferent = false;
  @Input({ transform: booleanAttribute }) showPrices = false;
  @Output() readonly opened = new EventEmitter<CostCentreLine<Item>>();
  @Output() readonly deleted = new EventEmitter<CostCentreLine<Item>>();
  @Output() readonly autoCalcChange = new EventEmitter<boolean>();
  @Output() readonly hoursBilled = new EventEmitter<void>();
}
