import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { ItemPictureService } from '../../../areas/prices/item-picture.service';
import { CostCenterMaterial } from '../../../areas/projects/cost-center-material';
import { StockItem } from '../../../areas/stock/stock-item';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';

/** An item of the stock or the catalogue, and how much of it a job card gets. */
@Component({
  selector: 'page-materials-item-details',
  templateUrl: './materials-item-details.page.html',
  styles: 'img { align-self: center }',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSpinner,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    QuantityFieldComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsItemDetailsPage implements OnInit {
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  protected readonly pictures = inject(ItemPictureService);

  protected readonly materialItem = this.navParamsService.get<StockItem | CatalogueItem | CostCenterMaterial>(
    'materialItem',
  );
  private readonly companyId = this.navParamsService.get<number>('companyId');
  private readonly costCenterId = this.navParamsService.get<number>('costCenterId');
  private readonly page = this.navParamsService.get<string>('page');

  protected readonly itemName = 'itemName' in this.materialItem ? this.materialItem.itemName : this.materialItem.name;
  protected readonly itemPartNo = this.materialItem.partNo;
  protected itemQty: number | null = 'itemName' in this.materialItem ? this.navParamsService.get<number>('qty') : 1;
  protected image = '';
  protected isLoading = false;

  async ngOnInit(): Promise<void> {
    try {
      this.image = await this.pictures.checkImageInTable(this.materialItem.tarVEXId!);
    } catch (error) {
      this.logService.err('The stored picture of an item could not be read.', error);
    }
  }

  protected async downloadImage(): Promise<void> {
    this.isLoading = true;
    try {
      this.image = await this.pictures.downloadImage(this.materialItem.tarVEXId!, this.companyId);
    } finally {
      this.isLoading = false;
    }
  }

  protected subOne(): void {
    if (this.itemQty && this.itemQty > 1) this.itemQty -= 1;
  }

  protected quantityCheck(): void {
    if (!this.itemQty || this.itemQty <= 0) this.itemQty = 1;
  }

  protected async done(): Promise<void> {
    const { costCenterId, itemQty, materialItem } = this;
    this.eventService.publish('EVENT_SERVICE_STOCK_ITEM_ADDED', { materialItem, itemQty: itemQty!, costCenterId });
    await this.navController.navigateBack(this.page);
    const text = this.translate.instant('Item has been added');
    await this.toastService.presentToast(text, new ToastOptions(false, 'bottom'));
  }
}
