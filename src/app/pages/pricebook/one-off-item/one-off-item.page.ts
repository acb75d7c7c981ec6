import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import type { ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { ProjectsService } from '../../../areas/sales/project.service';
import { OneOffApiService } from '../../../areas/stock/one-off-api.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { roundAmount } from '../../../base/basics/money';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { NetworkService } from '../../../base/device/network.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';

/**
 * A line that isn't in the price book. Service writes it into the cost centre on the server at once; in Sales the page of
 * the option takes it, also without a signal.
 */
@Component({
  selector: 'page-one-off-item',
  templateUrl: './one-off-item.page.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonList,
    IonListHeader,
    IonRadio,
    IonRadioGroup,
    IonTextarea,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OneOffItemPage implements ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly numbersService = inject(NumbersService);
  private readonly observableService = inject(ObservableService);
  private readonly oneOffApiService = inject(OneOffApiService);
  private readonly projectsService = inject(ProjectsService);
  private readonly taxCodeService = inject(TaxCodeService);
  private readonly translate = inject(TranslateService);

  private readonly isService = !!this.navParamsService.get('navigatedFromServiceModule', false);
  private readonly params = this.isService ? this.navParamsService.navParams : this.projectsService.navParams;
  protected readonly item = (this.params['item'] ?? undefined) as CostCenterOneOffItem | undefined;
  private readonly taxCodeIds = {
    material: Number(this.params['itemTaxCodeId'] ?? 0),
    labour: Number(this.params['labourTaxCodeId'] ?? 0),
  };

  private readonly isUSBuild = this.numbersService.isUSBuild;
  /**
   * The price, rounded to remove what a calculation leaves behind: 49.95 less its tax, and with it again, is
   * 49.949999999999996.
   */
  private readonly price = this.item && roundAmount(this.item[this.isUSBuild ? 'sellPrice' : 'sellPriceInc'], 8);
  protected readonly currency = this.numbersService.getCurrency(
    (this.isService ? this.navParamsService.get<ProjectTS>('projectInfo') : this.projectsService.project)?.companyId,
  );
  /** Says whether the typed price includes tax. This doesn't depend on the prices that the company shows elsewhere. */
  protected readonly taxLabel = this.translate.instant(this.isUSBuild ? 'Ex Tax' : 'Inc Tax');

  protected readonly form = new FormGroup({
    type: new FormControl<'material' | 'labour'>(this.item?.isMaterial === false ? 'labour' : 'material', {
      nonNullable: true,
    }),
    description: new FormControl(this.item?.description ?? '', { nonNullable: true, validators: Validators.required }),
    price: new FormControl(this.price ?? null, Validators.required),
    qty: new FormControl<number | null>(this.item?.qty ?? 1, Validators.required),
  });

  /**
   * Identifies the new line for `Unanswered`. Lists those that the cost centre has, so that the next new one gets
   * another text.
   */
  private readonly newOne = this.isService && !this.item ? this.listLines() : '';
  private hasSent = false;
  private readonly once = new Once();

  ionViewWillLeave(): void {
    for (const name of ['labourTaxCodeId', 'itemTaxCodeId', 'item', 'navigatedFromServiceModule'])
      this.navParamsService.reset(name);
  }

  protected async onAddItem(): Promise<void> {
    await this.once.take('leave', async () => {
      if (this.isService && !(await this.addItemForServiceModule())) return;
      if (!this.isService) {
        const line = await this.takeValues(this.item ?? (await this.newLine()));
        this.eventService.publish(this.item ? 'EVENT_PRICEBOOK_ITEM_MODIFIED' : 'EVENT_PRICEBOOK_ITEM_CREATED', line);
      }
      await this.leave();
    });
  }

  protected async backBtnClick(): Promise<void> {
    await this.once.take('leave', async () => {
      const isLeft = !this.isService || this.form.pristine || (await this.alertService.confirmDiscard());
      if (isLeft) await this.leave();
    });
  }

  /**
   * Leaves the page. If anything was sent, the previous page reads the project again, because a change may have arrived
   * even if its answer got lost.
   */
  private async leave(): Promise<void> {
    if (this.hasSent) this.observableService.updateProjectInfoSubscriber.next();
    await this.navController.pop();
  }

  private async addItemForServiceModule(): Promise<boolean> {
    if (!(await this.networkService.ensureOnline())) return false;
    this.hasSent = true;
    const { companyId, isQuote, tarVEXId: projectId } = this.navParamsService.get<ProjectTS>('projectInfo');
    const { sectionId, tarVEXId: costCenterId } = this.navParamsService.get<ProjectCostCenter>('selectedCostCentre');
    const place = { companyId: companyId!, projectId: projectId!, sectionId, costCenterId, isQuote };
    const { description, price, qty, type } = this.form.getRawValue();
    return this.oneOffApiService.submit(
      place,
      !!this.navParamsService.get('isInvoicing', false),
      {
        Description: description,
        SalesTaxCode: this.item?.salesTaxCodeId ?? this.taxCodeIds[type],
        Total: { Qty: Number(qty) },
        Type: type === 'material' ? 'Material' : 'Labour',
        [this.isUSBuild ? 'SellPrice' : 'SellPriceInc']: Number(price),
      },
      this.newOne,
      this.item?.tarVEXId,
    );
  }

  private listLines(): string {
    const { tarVEXId, stockMaterials } = this.navParamsService.get<ProjectCostCenter>('selectedCostCentre');
    return [tarVEXId, ...(stockMaterials ?? []).map(({ dbID, type }) => `${type} ${dbID}`)].join();
  }

  private async newLine(): Promise<CostCenterOneOffItem> {
    const line = new CostCenterOneOffItem();
    const ownId = this.taxCodeIds[this.form.getRawValue().type];
    line.salesTaxCodeId = ownId > 0 ? ownId : await this.getDefaultTaxCodeId();
    return line;
  }

  private async getDefaultTaxCodeId(): Promise<number> {
    try {
      return (await this.taxCodeService.getDefaultPartTaxCode())?.tarVEXId ?? 0;
    } catch (error) {
      this.logService.err('onAddItem() taxCodeService.getDefaultPartTaxCode()', error);
      return 0;
    }
  }

  private async takeValues(line: CostCenterOneOffItem): Promise<CostCenterOneOffItem> {
    const { description, qty, type, ...values } = this.form.getRawValue();
    Object.assign(line, { description, isMaterial: type === 'material', qty: Number(qty) });
    const price = Number(values.price);
    // An unchanged price stays as it is. The server has rounded it either with or without tax, so working out the other
    // again would give a difference of a few cents.
    if (price !== this.price) await this.setPrice(line, price);
    line.updateTotals();
    return line;
  }

  private async setPrice(line: CostCenterOneOffItem, price: number): Promise<void> {
    const { isUSBuild, numbersService } = this;
    const sellPrice = isUSBuild ? price : await numbersService.getPriceTaxRemoved(price, line.salesTaxCodeId, true);
    const sellPriceInc = isUSBuild ? await numbersService.getPriceTaxInc(price, line.salesTaxCodeId, true) : price;
    Object.assign(line, { sellPrice, sellPriceInc });
  }
}
