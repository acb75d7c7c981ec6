import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { OldPurchaseOrder, Supplier } from '../../../areas/stock/purchase-order';
import { PurchaseOrderService } from '../../../areas/stock/purchase-order.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { Once } from '../../../base/basics/once';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';

interface Params {
  /** The order whose notes are changed. Without one a new order is requested. */
  purchaseOrder?: OldPurchaseOrder;
  supplier?: Supplier;
  costCenterId: number;
  projectInfo: ProjectTS;
  /** Where this page leads back to. */
  page: string;
}

/** The notes for the office on a purchase order. */
@Component({
  selector: 'page-po-notes',
  templateUrl: './po-notes.page.html',
  imports: [
    IonButton,
    IonContent,
    IonListHeader,
    PageHeaderComponent,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PoNotesPage {
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly purchaseOrderService = inject(PurchaseOrderService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly params = this.navParamsService.read<Params>();
  private readonly once = new Once();

  protected readonly notes = new FormControl(this.params.purchaseOrder?.PrivateNotes ?? '', { nonNullable: true });

  protected async submit(): Promise<void> {
    await this.once.take('submit', () => this.send());
  }

  private async send(): Promise<void> {
    const { purchaseOrder, page } = this.params;
    if (!(await firstValueFrom(this.networkService.isOnline$)))
      return this.toastService.presentToast(
        this.translate.instant(
          purchaseOrder
            ? 'To edit a PO you must be online, please establish an internet connection and try again.'
            : 'To request a PO you must be online, please establish an internet connection and try again.',
        ),
      );
    const content = this.translate.instant(purchaseOrder ? 'Editing purchase order...' : 'Creating Purchase Order...');
    await this.loadingService.present({ content });
    try {
      await (purchaseOrder ? this.edit(purchaseOrder) : this.create());
      await this.navController.navigateBack(page);
    } catch (error) {
      // The technician has been told of the failure.
      this.logService.err('The notes of a purchase order could not be sent', error);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async create(): Promise<void> {
    const { projectInfo, costCenterId, supplier } = this.params;
    const { tarVEXId: jobNo, companyId, jobName } = projectInfo;
    const { ID: supplierID, Name: SupplierName } = supplier!;
    const notes = this.notes.value;
    const request = { jobNo: jobNo!, costCenterId, supplierID, notes, companyId: companyId ?? 0, jobName };
    const listed = this.purchaseOrderService.getPurchaseOrdersCount(
      projectInfo.getCostCenterPurchaseOrders(costCenterId),
    );
    const { purchaseOrderNo, date } = await this.purchaseOrderService.createPurchaseOrder(request, listed);
    const order = { SupplierOrderNo: purchaseOrderNo, SupplierName, PrivateNotes: notes };
    const purchaseOrders = await this.purchaseOrderService.addToCostCenter(projectInfo, costCenterId, order, date);
    this.navParamsService.navParams = { ...this.navParamsService.navParams, purchaseOrders };
  }

  /** Sends changed notes, and then puts them into `order`, which the page before lists. */
  private async edit(order: OldPurchaseOrder): Promise<void> {
    const notes = this.notes.value;
    const { companyId } = this.params.projectInfo;
    await this.purchaseOrderService.editPurchaseOrder(order.SupplierOrderNo, notes, companyId ?? 0);
    order.PrivateNotes = notes;
  }
}
