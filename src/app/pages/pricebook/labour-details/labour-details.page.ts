import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomerLabourRate } from '../../../areas/customers/customer-labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { CostCenterLabourItem } from '../../../areas/sales/cost-center-labour-item';
import { ItemPricesService } from '../../../areas/sales/item-prices.service';
import { newLineOf } from '../../../areas/sales/line-taxes';
import { PricedValue } from '../../../base/basics/money';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { UnitPriceComponent } from '../../../components/unit-price/unit-price.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';
import { LineDetails } from '../line-details';

/** A labour rate: what an hour costs, and how many of them the option has or gets. */
@Component({
  selector: 'page-labour-details',
  templateUrl: './labour-details.page.html',
  styleUrl: '../line-details.scss',
  imports: [
    AsyncPipe,
    IonButton,
    IonContent,
    PageHeaderComponent,
    QuantityFieldComponent,
    TranslatePipe,
    UnitPriceComponent,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabourDetailsPage extends LineDetails<CostCenterLabourItem> implements OnInit {
  private readonly itemPrices = inject(ItemPricesService);
  private readonly labourRatesService = inject(LabourRatesService);

  protected readonly smallestQty = 0;
  private readonly rate = this.params.item as CustomerLabourRate | undefined;
  protected price?: PricedValue;
  protected name = '';

  async ngOnInit(): Promise<void> {
    const id = this.rate?.tarVEXId ?? this.line?.laborTypeId ?? 0;
    this.name = (await this.labourRatesService.getBytarVEXId(id))?.name ?? '';
    const pricing = await this.itemPrices.getPricing(this.project);
    const shown = this.line ?? newLineOf(this.rate!, 1, pricing, this.params.estimate ?? this.project);
    this.price = { taxExc: shown.sellPrice, taxInc: shown.sellPriceInc };
  }

  /** Adds the labour to the option. A second tap does nothing, because the line already exists. */
  protected async done(): Promise<void> {
    if (this.line || !this.rate || !this.isValid) return;
    const line = CostCenterLabourItem.of(this.rate);
    line.setQty(this.qty!);
    this.add(line);
    await this.navController.navigateBack('/estimates-pricebook-tabs');
  }
}
