import { AsyncPipe } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  EventEmitter,
  Input,
  OnInit,
  Output,
  inject,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { timer } from 'rxjs';
import { MembershipsService } from '../../areas/customers/memberships.service';
import { CostCenter } from '../../areas/sales/cost-center';
import { CostCenterItem } from '../../areas/sales/cost-center-item';
import { CostCenterLabourItem } from '../../areas/sales/cost-center-labour-item';
import { CustomerChoiceService } from '../../areas/sales/customer-choice.service';
import { PriceBookLine } from '../../areas/sales/price-book-lines';
import { ProjectsService } from '../../areas/sales/project.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { AnimateDirective } from '../animate/animate.directive';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';
import { LineImagePipe } from './line-image.pipe';
import { PresentationItem, PresentationPricing, isFromPriceBook } from './presentation-pricing';

/** An option of a project as the customer reads it: what is in it, what it costs, and a box to take it. */
@Component({
  selector: 'cost-centre-presentation',
  templateUrl: './cost-centre-presentation.component.html',
  styleUrl: './cost-centre-presentation.component.scss',
  imports: [
    AnimateDirective,
    AsyncPipe,
    IonButton,
    IonCard,
    IonCheckbox,
    IonIcon,
    LineImagePipe,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentrePresentationComponent extends PresentationPricing implements OnInit {
  @Input({ required: true }) estimate!: CostCenter;
  @Input({ required: true }) project!: SalesProject;
  /** With `option`, the customer can choose the option. With `static` it is only shown. */
  @Input() view: 'option' | 'static' = 'static';
  /** How many memberships are offered beside the option. */
  @Input() membershipsLength = 0;

  /**
   * The customer has chosen the option or taken it back. Also emits once at the start if the option was chosen before.
   */
  @Output() readonly formChanges = new EventEmitter<{ selection: boolean }>(true);

  private readonly customerChoice = inject(CustomerChoiceService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly membershipsService = inject(MembershipsService);
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);

  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();
  protected readonly isValidToView = isFromPriceBook;
  protected estimateName = '';
  protected estimateDescription = '';

  private lastSelection?: boolean;

  ngOnInit(): void {
    const { estimate } = this;
    this.estimateName = estimate.isMembership ? this.translate.instant('Membership') : estimate.name;
    this.estimateDescription = estimate.description;
    if (estimate.isMembership) void this.nameMembership();
    this.presentationItems = this.populatePresentationItems();
    this.eventService.publish('EVENT_PRESENTATION_COMPLETE', 'rendered');

    const whileShown = takeUntilDestroyed<unknown>(this.destroyRef);
    const { events } = this.eventService;
    events.EVENT_PRESENTATION_PROJECT_MODIFIED.pipe(whileShown).subscribe(project => {
      this.project = project as SalesProject;
      this.updateAllPricing();
    });
    events.EVENT_PRESENTATION_BEST_MEMBERSHIP_DISCOUNT_MODIFIED.pipe(whileShown).subscribe(discount => {
      this.bestMembershipDiscount = discount as number;
      this.updateAllPricing();
    });
    events.EVENT_PRICEBOOK_ITEM_MODIFIED.pipe(whileShown).subscribe(item => this.updateItem(item as CostCenterItem));
    timer(100)
      .pipe(whileShown)
      .subscribe(() => estimate.isSelected && this.changeToCheckbox(true, true));
  }

  /**
   * Reports and stores whether the customer takes the option. With `isInitial`, that was stored earlier and is only
   * reported.
   */
  protected changeToCheckbox(selection: boolean, isInitial = false): void {
    if (selection === this.lastSelection) return;
    this.lastSelection = selection;
    if (!isInitial) void this.customerChoice.selectCostCenter(this.project, this.estimate, selection);
    this.formChanges.emit({ selection });
  }

  protected toggleMemberState(): void {
    this.toggleShowDetails = !this.toggleShowDetails;
    this.updateAllPricing();
  }

  protected async openListItem(itemAdded: PriceBookLine): Promise<void> {
    const { estimate, project } = this;
    const { discount } = project.projectMembership;
    this.projectsService.navParams = {
      itemAdded,
      project,
      estimate,
      discount,
      readOnly: true,
      noToggleNeeded: true,
    };
    await this.navController.navigateForward('/item-details');
  }

  /** Shows the name of the membership that is sold. The server may send only its id. */
  private async nameMembership(): Promise<void> {
    const [{ membershipTarVEXId = 0, name = '' } = {}] = this.estimate.memberships;
    this.estimateDescription = name;
    if (name) return;
    try {
      this.estimateDescription = (await this.membershipsService.getBytarVEXId(membershipTarVEXId))?.name ?? '';
    } catch (error) {
      this.logService.err('The membership that is sold can’t be read.', error);
    }
  }

  private populatePresentationItems(): PresentationItem[] {
    const rowOf = (dbItem: CostCenterItem, name: string, partNo = '', qty?: number): PresentationItem => ({
      dbItem,
      lines: [dbItem],
      name,
      partNo,
      qty,
    });
    const { catalogs, labors, prebuilds, oneOffs } = this.estimate;
    const labour = { ...rowOf(new CostCenterLabourItem(), this.translate.instant('Labour')), lines: labors };
    return [
      ...catalogs.map(item => rowOf(item, item.stockItem.name, item.stockItem.partNo, item.qty)),
      ...prebuilds.map(item => rowOf(item, item.prebuildItem.name, item.prebuildItem.partNo, item.qty)),
      ...oneOffs.map(item => rowOf(item, item.description)),
      ...(this.estimate.getLabourTotals().taxExc > 0 ? [labour] : []),
    ];
  }

  private updateItem(item: CostCenterItem): void {
    const { estimate, project } = this;
    estimate.updateItem(item, project.getFullDiscount());
    project.updateCostCenter(estimate);
    this.projectsService
      .updateProject(project)
      .catch(error => this.logService.err('A changed item could not be stored.', error));
    this.updateAllPricing();
  }
}
