/*
 * Feeds the cost centre widgets with fixed sample data, without any service. The form widget
 * writes into the form group held here, and the lines widget reports its switch through an event
 * that the template stores in isAuto.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { CostCentreFormComponent } from '../../../components/cost-centre/cost-centre-form.component';
import { CostCentreLinesComponent } from '../../../components/cost-centre/cost-centre-lines.component';

/**
 * Shows the form for a new cost centre, and the lines of a cost centre whose billed hours differ from the hours worked.
 */
@Component({
  selector: 'gallery-cost-centre',
  template: `
    <ion-list-header>Cost centre</ion-list-header>
    <cost-centre-form nameLabel="Name" type="" isTypeLabelled canChooseType [form]="form" />
    <cost-centre-lines
      heading="Items"
      isTimeDifferent
      showPrices
      [autoCalcLabor]="isAuto"
      [items]="items"
      [labour]="labour"
      (autoCalcChange)="isAuto = $event"
    />
  `,
  imports: [CostCentreFormComponent, CostCentreLinesComponent, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryCostCentreComponent {
  /**
   * Both controls are non-nullable, so a reset brings back the empty text and not null.
   */
  protected readonly form = new FormGroup({
    heading: new FormControl('', { nonNullable: true }),
    description: new FormControl('', { nonNullable: true }),
  });
  /**
   * Goes down as autoCalcLabor and comes back through autoCalcChange. Without that assignment in
   * the template the input would keep its old value after a switch.
   */
  protected isAuto = false;
  /**
   * The prices are finished texts, so a different qty here does not change them.
   */
  protected readonly items = [{ id: 1, item: 1, qty: 2, name: 'BV-20 | Ball valve 20 mm', price: '$52.80' }];
  protected readonly labour = [{ id: 2, item: 2, qty: 1.5, name: 'Plumber', price: '$132.00' }];
}
