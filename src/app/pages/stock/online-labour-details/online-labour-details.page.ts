import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { LaborApiService, LabourLine } from '../../../areas/stock/labor-api.service';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { labourPlace } from '../labour-place';

type Item = Pick<LabourRate, 'name' | 'sellRateInc'> & Partial<Pick<LabourRate, 'sellRate'>> & LabourLine;

/**
 * The hours of one labour rate. A line of the cost centre is sent from here, a rate from the list goes back to the
 * list.
 */
@Component({
  selector: 'page-online-labour-details',
  templateUrl: './online-labour-details.page.html',
  imports: [
    AsyncPipe,
    FormatCurrencyPipe,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    QuantityFieldComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlineLabourDetailsPage {
  private readonly alertService = inject(AlertService);
  private readonly laborApiService = inject(LaborApiService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly observableService = inject(ObservableService);
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();
  protected readonly priceLabel = inject(StockItemService).getPriceLabel();

  protected readonly item = this.navParamsService.get<Item>('item');
  /** The price to show. A line of a cost centre only has `sellRateInc`. */
  protected readonly price = (inject(NumbersService).isUSBuild && this.item.sellRate) || this.item.sellRateInc;
  protected readonly showDoneButton = this.navParamsService.get<boolean>('showDoneButton');
  protected readonly place = labourPlace(this.navParamsService);

  protected timeToEdit = (this.item.time ?? '') === '' ? null : Number(this.item.time);
  protected hasEdit = false;

  private hasSent = false;
  private readonly once = new Once();

  protected setEdited(time: number | null): void {
    this.hasEdit ||= time !== this.timeToEdit;
    this.timeToEdit = time;
  }

  protected async goBack(): Promise<void> {
    await this.once.take('leave', async () => {
      if (this.showDoneButton) {
        if (this.hasEdit && !(await this.alertService.confirmDiscard())) return;
      } else if (this.hasEdit) {
        this.item.time = this.timeToEdit;
        this.navParamsService.navParams['hasEdit'] = true;
      }
      await this.leave();
    });
  }

  protected async done(): Promise<void> {
    await this.once.take('leave', async () => {
      if (!(await this.networkService.ensureOnline())) return;
      this.hasSent = true;
      const line = { ...this.item, time: this.timeToEdit };
      try {
        if (!(await this.laborApiService[line.time ? 'submitUpdatedLabour' : 'submitDeletedItems']([line], this.place)))
          return;
      } finally {
        await this.loadingService.dismiss();
      }
      await this.leave();
    });
  }

  /**
   * Leaves the page. After any attempt to send, the cost centre reads its data again, because only the answer may have
   * got lost.
   */
  private async leave(): Promise<void> {
    if (this.hasSent) this.observableService.updateProjectInfoSubscriber.next();
    await this.navController.pop();
  }
}
