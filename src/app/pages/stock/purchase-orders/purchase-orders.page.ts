import { KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { OldPurchaseOrder, Supplier } from '../../../areas/stock/purchase-order';
import { SupplierService } from '../../../areas/stock/supplier.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** The purchase orders of a job's cost centre on a server before 12.0. There the technician can only request orders. */
@Component({
  selector: 'page-purchase-orders',
  templateUrl: './purchase-orders.page.html',
  imports: [
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    KeyValuePipe,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PurchaseOrdersPage implements ViewWillEnter {
  private readonly commonService = inject(CommonService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly supplierService = inject(SupplierService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly costCenterId = this.navParamsService.get<number>('costCenterId');
  private readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');

  /** The orders by the text of their date. Without any orders it is an empty list. */
  protected purchaseOrders: Record<string, OldPurchaseOrder[]> = {};

  /** All suppliers. Undefined until they are first needed. */
  private suppliers?: Supplier[];

  /** Takes over the orders each time the page shows, because the page for notes may have added one. */
  ionViewWillEnter(): void {
    this.purchaseOrders = this.navParamsService.get('purchaseOrders', {});
  }

  protected async requestPO(): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) {
      return this.toastService.presentToast(
        this.translate.instant(
          'To request a PO you must be online, please establish an internet connection and try again.',
        ),
      );
    }
    if (!this.suppliers && (await this.commonService.isMobileAPIVersionGTE('5.0')))
      return this.open('/online-suppliers-list', { page: '/purchase-orders' });
    this.suppliers ??= await this.downloadSuppliers();
    if (this.suppliers) await this.open('/supplier-list', { suppliers: this.suppliers });
  }

  protected seeNotes(purchaseOrder: OldPurchaseOrder): Promise<void> {
    return this.open('/po-notes', { page: '/purchase-orders', purchaseOrder });
  }

  private async downloadSuppliers(): Promise<Supplier[] | undefined> {
    await this.loadingService.present({ content: this.translate.instant('Getting suppliers...') });
    try {
      const suppliers = await this.supplierService.getSuppliers(this.projectInfo.companyId ?? 0);
      if (suppliers.length) return suppliers;
      const text = this.translate.instant(
        'No suppliers exist in tarVEX. You must have at least one supplier to request a PO.',
      );
      void this.toastService.presentToast(text);
    } catch (error) {
      this.logService.err('getSuppliers() failed', error);
    } finally {
      await this.loadingService.dismiss();
    }
    return undefined;
  }

  private async open(address: string, more: object): Promise<void> {
    const { costCenterId, projectInfo, purchaseOrders } = this;
    this.navParamsService.navParams = { costCenterId, projectInfo, purchaseOrders, ...more };
    await this.navController.navigateForward(address);
  }
}
