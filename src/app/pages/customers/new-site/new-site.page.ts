import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NewSitesService } from '../../../areas/customers/new-sites.service';
import { Site } from '../../../areas/customers/site';
import { Zone } from '../../../areas/customers/zone';
import { ZonesService } from '../../../areas/customers/zones.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { failureText } from '../../../base/basics/failure-text';
import { FormHelper } from '../../../base/basics/form-helper';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { MobileActivityLogAPIService } from '../../../base/server/mobile-activity-log-api.service';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { AddressForm, addressOf } from '../../../components/localised-address/address-form';
import { LocalisedAddressComponent } from '../../../components/localised-address/localised-address.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';

/**
 * The form for a new site of the customer of a job or quote. It also works without a signal. Until the server has the
 * site, it can be corrected here.
 */
@Component({
  selector: 'page-new-site',
  templateUrl: './new-site.page.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonList,
    IonSelect,
    IonSelectOption,
    LocalisedAddressComponent,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  providers: [FormHelper],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NewSitePage implements OnInit {
  private readonly activityLog = inject(MobileActivityLogAPIService);
  private readonly formHelper = inject(FormHelper);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly newSitesService = inject(NewSitesService);
  private readonly projectsService = inject(ProjectsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly zonesService = inject(ZonesService);

  protected zones: Zone[] = [];
  protected localisedAddressValid = true;
  protected isCreating = false;

  private readonly dataForProject = this.projectsService.navParams.dataForProject!;
  private readonly companyId = Number(this.dataForProject.companyId ?? 0);
  protected readonly customer = this.dataForProject.customer;
  protected readonly isCorrecting = !!this.dataForProject.site;
  /** The same record at every attempt, so that the site is never created twice. */
  protected readonly site = new Site(this.dataForProject.site ?? undefined);
  private readonly unsavedId = `new-site ${this.dataForProject.site?.id ?? this.customer?.id}`;
  private address?: AddressForm;

  protected readonly newSiteFormGroup = new FormGroup({
    siteName: new FormControl(this.site.name, { nonNullable: true, validators: [Validators.required] }),
    zone: new FormControl(this.site.zoneId || '', { nonNullable: true }),
  });

  async ngOnInit(): Promise<void> {
    try {
      this.zones = await this.zonesService.getOfCompany(this.companyId);
    } catch (error) {
      this.logService.err('The zones of new sites can’t be read.', error);
      void this.toastService.presentToast(failureText(error), ToastOptions.untilClosed());
    }
  }

  protected updateAddress(address: AddressForm): void {
    const { newSiteFormGroup: site, unsavedId } = this;
    if (!this.address) void this.unsavedInput.keepForm(unsavedId, new FormGroup({ site, address }));
    this.address = address;
    this.localisedAddressValid = this.formHelper.areControlsValid(address);
  }

  protected async onCreateSite(): Promise<void> {
    if (this.isCreating) return;
    this.isCreating = true;
    // Closes the message of the last try, which would still show during this one.
    void this.toastService.dismissToast();
    const { siteName: name, zone: zoneId } = this.newSiteFormGroup.getRawValue();
    Object.assign(this.site, {
      name,
      zoneId,
      companyId: this.companyId,
      newCustomerId: this.customer?.id ?? '',
      clientIds: this.customer?.tarVEXId ? [this.customer.tarVEXId] : [],
      moduleName: this.dataForProject.moduleName ?? 'SA',
      addressDetails: this.address ? addressOf(this.address) : this.site.addressDetails,
    });
    try {
      await this.newSitesService.create(
        this.site,
        this.zones.find(({ id }) => id === zoneId),
      );
      await this.unsavedInput.forget(this.unsavedId);
      await this.sendToProject();
    } catch (error) {
      this.logService.err('A new site could not be stored.', error);
      const message = this.translate.instant('This device could not save the site. Please try again.');
      void this.toastService.presentToast(message, ToastOptions.untilClosed());
    } finally {
      this.isCreating = false;
    }
  }

  protected async goBack(): Promise<void> {
    await this.unsavedInput.forget(this.unsavedId);
    await this.navController.pop();
  }

  private async sendToProject(): Promise<void> {
    const { dataForProject, site } = this;
    if (dataForProject.site) {
      Object.assign(dataForProject.site, site);
      await this.projectsService.updateCustomersSitesDetails([], [site]);
      this.projectsService.navParams = {};
    } else {
      void this.activityLog.submitMobileActivityLog('create_site', dataForProject.moduleName);
      this.projectsService.navParams = { dataForProject, site, action: 'addSite' };
    }
    await this.navController.navigateBack(dataForProject.source);
  }
}
