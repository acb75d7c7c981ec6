/*
 * Gathers the section components in one list and holds the state of the widgets that the page
 * shows directly. Sections are independent: they get nothing from this class and bring their own
 * sample data. The rest is plain state for the template, such as the running animation, the page
 * number and the signature. Signing is the one action that goes through a service from here.
 */
import { AsyncPipe, NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Type, inject } from '@angular/core';
import { FormControl, FormsModule, ReactiveFormsModule, ValidationErrors } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NgxPaginationModule } from 'ngx-pagination';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { AnimationName, TransitionAnimationSlide } from '../../../components/animate/transition-animation-slide';
import { MapService } from '../../../components/app-selection-map/map.service';
import { AssetTypeNamePipe } from '../../../components/asset-type-name/asset-type-name.pipe';
import { DateFormatPipe } from '../../../components/date-format/date-format.pipe';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component';
import { FormCustomValidationErrorComponent } from '../../../components/form-custom-validation-error/form-custom-validation-error.component';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { NotificationBannerComponent } from '../../../components/notification-banner/notification-banner.component';
import { PaginationControlsComponent } from '../../../components/pagination-controls/pagination-controls.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SignatureService } from '../../../components/signature/signature.service';
import { GalleryAttachmentsComponent } from './attachments.component';
import { GalleryCostCentreComponent } from './cost-centre.component';
import { GalleryFormsComponent } from './forms.component';
import { GalleryInvoicesComponent } from './invoices.component';
import { GalleryItemsComponent } from './items.component';
import { GalleryNotesComponent } from './notes.component';
import { GalleryOptionComponent } from './option.component';
import { GalleryPeopleComponent } from './people.component';
import { GalleryPresentationComponent } from './presentation.component';
import { GalleryRecordedTimesComponent } from './recorded-times.component';
import { GalleryStepsComponent } from './steps.component';
import { GalleryTasksComponent } from './tasks.component';
import { GalleryTimeDialogsComponent } from './time-dialogs.component';
import { GalleryTimeEntryComponent } from './time-entry.component';
import { GalleryTimelineComponent } from './timeline.component';

/** The shared widgets, to look at and to try out. Only a development build has this page, at `/gallery`. */
@Component({
  selector: 'page-gallery',
  templateUrl: './gallery.page.html',
  imports: [
    AnimateDirective,
    AssetTypeNamePipe,
    AsyncPipe,
    DateFormatPipe,
    EmptyStateComponent,
    FormCustomValidationErrorComponent,
    FormatCurrencyPipe,
    FormsModule,
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    NgComponentOutlet,
    NgxPaginationModule,
    NotificationBannerComponent,
    PaginationControlsComponent,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPage {
  /**
   * Private, as sign is its one user, whereas mapService is protected so that the template can
   * reach it.
   */
  private readonly signatureService = inject(SignatureService);
  protected readonly mapService = inject(MapService);

  /**
   * Holds classes, not instances: NgComponentOutlet creates a component from its type. For that
   * reason the sections are missing from the imports above, and a new section has to be entered
   * here. A section that needs a required input cannot be listed as it is, because this array
   * carries types without inputs.
   */
  readonly sections: Type<unknown>[] = [
    GalleryStepsComponent,
    GalleryNotesComponent,
    GalleryAttachmentsComponent,
    GalleryPeopleComponent,
    GalleryRecordedTimesComponent,
    GalleryFormsComponent,
    GalleryTasksComponent,
    GalleryTimelineComponent,
    GalleryTimeDialogsComponent,
    GalleryTimeEntryComponent,
    GalleryInvoicesComponent,
    GalleryItemsComponent,
    GalleryCostCentreComponent,
    GalleryOptionComponent,
    GalleryPresentationComponent,
  ];

  readonly address = '12 Wharf Street, Brisbane City';

  /**
   * Object.keys returns plain strings, hence the cast. The names come from the animation table
   * itself, so an animation added there turns up here without a change.
   */
  readonly animations = Object.keys(TransitionAnimationSlide) as AnimationName[];
  /**
   * Has to be a key of TransitionAnimationSlide, which the type checks.
   */
  animation: AnimationName = 'enterAnimationSlidedown';
  isOpen = true;
  /**
   * Not readonly, so the list can be replaced as a whole as well as changed in place.
   */
  rows = ['Isolate the valve', 'Drain the tank', 'Replace the washer'];

  /**
   * Null until a first signature has been made.
   */
  signature: string | null = null;

  /**
   * Angular runs all three validators and merges their results into one object, so each needs a
   * key of its own. An empty text yields just mandatory, because it has no non-digit and a length
   * of 0. The text 12a45 yields number and length together, as it has a letter and five
   * characters, while 0 passes because it is a non-empty text. The value has to stay a string,
   * since the last validator reads its length.
   */
  readonly reading = new FormControl('', {
    validators: [
      ({ value }): ValidationErrors | null => (/\D/.test(value) ? { number: { errorMsg: 'Digits only.' } } : null),
      ({ value }): ValidationErrors | null => (value ? null : { mandatory: { errorMsg: 'This field is required.' } }),
      ({ value }): ValidationErrors | null => (value.length > 4 ? { length: { errorMsg: 'At most 4 digits.' } } : null),
    ],
  });

  taps = 0;
  /**
   * Pages count from 1.
   */
  page = 1;
  /**
   * The index starts at 0, so the labels run from Item 1 to Item 12.
   */
  readonly items = Array.from({ length: 12 }, (_, index) => `Item ${index + 1}`);

  async sign(): Promise<void> {
    // The present signature goes along as the starting point, and what comes back replaces it
    // without a check. Until the service answers, the old one stays in place.
    this.signature = await this.signatureService.sign(this.signature);
  }
}
