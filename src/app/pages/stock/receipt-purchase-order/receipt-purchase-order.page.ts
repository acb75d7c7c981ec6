import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AccountingCategory } from '../../../areas/stock/purchase-order';
import { StockPurchaseOrdersService } from '../../../areas/stock/stock-purchase-orders.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

/** Tells the office that all goods of an order have come. */
@Component({
  selector: 'page-receipt-purchase-order',
  templateUrl: './receipt-purchase-order.page.html',
  styles:
    'p { display: flex; gap: 12px; align-items: center; font-weight: 600 } ion-icon { flex: none; font-size: 1.5rem }',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonInput,
    IonItem,
    IonList,
    IonSelect,
    IonSelectOption,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ReceiptPurchaseOrderPage {
  private readonly alertService = inject(AlertService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly eventService = inject(EventService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly observableService = inject(ObservableService);
  private readonly ordersService = inject(StockPurchaseOrdersService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  private readonly companyId = this.navParamsService.get<number>('companyId');
  private readonly orderNo = this.navParamsService.get<number>('orderNo');
  private readonly isComingFromJob = this.navParamsService.get('isComingFromJob', false);
  protected readonly categories = this.navParamsService.get<AccountingCategory[]>('accountingCategory');

  protected readonly receiptPOFormGroup = new FormGroup({
    packingSlipNo: new FormControl('', { nonNullable: true }),
    categoryID: new FormControl<number | ''>('', {
      nonNullable: true,
      validators: this.categories.length ? Validators.required : null,
    }),
    privateNotes: new FormControl('', { nonNullable: true }),
  });
  private readonly once = new Once();

  protected async saveReceiptPO(): Promise<void> {
    await this.once.take('receive', async () => {
      if (!(await this.networkService.ensureOnline())) return;
      await this.loadingService.present({ content: this.translate.instant('Updating data...') });
      // This page closes at once. The order beneath shows what becomes of the receipt.
      await Promise.all([this.sendReceipt(), this.close()]);
    });
  }

  protected async openNotes(): Promise<void> {
    const { privateNotes } = this.receiptPOFormGroup.controls;
    const result = await this.workNotesService.open({ notes: privateNotes.value, title: translatable('Notes') });
    if (!result?.notesHasChanged) return;
    privateNotes.setValue(result.notes);
    privateNotes.markAsDirty();
  }

  protected async goBack(): Promise<void> {
    const isLeft = this.receiptPOFormGroup.pristine || (await this.alertService.confirmDiscard());
    if (isLeft) await this.close();
  }

  /** Leads back to the order by its address. With `pop`, a second tap would close the order, too. */
  private close(): Promise<boolean> {
    return this.navController.navigateBack('/stock-po');
  }

  private async sendReceipt(): Promise<void> {
    const { companyId, isComingFromJob, orderNo } = this;
    const { categoryID, packingSlipNo, privateNotes } = this.receiptPOFormGroup.getRawValue();
    const receipt = {
      OrderNo: orderNo,
      PackingSlipNo: packingSlipNo,
      PrivateNotes: privateNotes,
      ...(categoryID !== '' && { CategoryID: String(categoryID) }),
    };
    try {
      const message = await this.ordersService.receiveGoods(receipt, companyId, isComingFromJob);
      void this.toastService.presentToast(this.translate.instant(message || translatable('Data Updated')));
      this.observableService.updatePOReceivedStatus.next(orderNo);
      // Downloads the stock, so that the next job card can use the received goods.
      if (!isComingFromJob) this.eventService.publish('UPDATE_STOCK');
    } catch (error) {
      this.errors.tell(error);
    } finally {
      // The order is read again even after a failure, because only the answer may have got lost.
      this.observableService.updatePOSubscriber.next();
      await this.loadingService.dismiss();
    }
  }
}
