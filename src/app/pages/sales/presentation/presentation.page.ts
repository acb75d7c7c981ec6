/*
 * Prepares a project's options and the memberships for the customer, and keeps the total in step
 * with what is chosen. The project comes from `ProjectsService` and is changed in place, so the
 * bill works on the same object. `load()` starts with the page and can be repeated after a
 * failure. Its steps build on each other: the customer's own membership is found, then noted in
 * the project, and the offers are made when the cards of the options are built. Each choice ends
 * in `calculateGrandTotal()`, which also decides whether the customer may go on.
 */
import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewDidEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { debounceTime, firstValueFrom, startWith } from 'rxjs';
import { QuoteAcceptanceService } from '../../../areas/billing/quote-acceptance.service';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { Membership } from '../../../areas/customers/membership';
import { MembershipsService } from '../../../areas/customers/memberships.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { CustomerChoiceService } from '../../../areas/sales/customer-choice.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { CommonService } from '../../../base/server/common.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { CostCentrePresentationComponent } from '../../../components/cost-centre-presentation/cost-centre-presentation.component';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { MembershipSliderComponent, PresentationMembership } from './membership-slider.component';

/** Shows the customer the options of a project and the memberships, to choose from. */
@Component({
  selector: 'page-presentation',
  templateUrl: './presentation.page.html',
  styleUrl: './presentation.page.scss',
  imports: [
    AnimateDirective,
    AsyncPipe,
    CostCentrePresentationComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    LoadFailureComponent,
    MembershipSliderComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PresentationPage implements ViewDidEnter {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly commonService = inject(CommonService);
  private readonly configService = inject(ConfigService);
  private readonly customerChoice = inject(CustomerChoiceService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly membershipsService = inject(MembershipsService);
  private readonly navController = inject(NavController);
  private readonly numbersService = inject(NumbersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quoteAcceptance = inject(QuoteAcceptanceService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);
  private readonly userService = inject(UserService);

  /**
   * Holds the promise itself, so that the template can wait for one and the same promise instead
   * of asking anew at every check.
   */
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();
  /**
   * Must be in the service before this page is created. The page keeps this object for good, even
   * if the service later holds another project.
   */
  protected readonly project = this.projectsService.project!;
  /** Whether this is a quote in Service. The parameters may still be those of another project, and then don't count. */
  protected readonly isQuotesInService =
    !!this.projectsService.navParams.isQuotesInService && this.projectsService.navParams.project === this.project;
  protected estimates = this.project.getProjectCostCenters(null, false);
  protected readonly taxLabel = this.numbersService.getTaxLabel();

  protected logo = '';
  protected companyName = '';
  /** `loading` ends when the page begins to build the cards of the options, `rendering` when all cards are built. */
  protected loading = true;
  protected rendering = true;
  protected hasFailed = false;

  protected sliderMemberships: PresentationMembership[] = [];
  protected chosenMembership?: PresentationMembership;
  protected memberStateTab: 'hidden' | 'shown' = 'hidden';
  /** Whether the customer buys the chosen membership, so that its price is part of the total. */
  protected showMembershipCostCenter = false;

  protected totalSelectedEstimates = 0;
  protected formattedGrandTotal = '';
  protected isOKToProceed = false;

  /** The customer's own membership, if it is valid. */
  private ownMembership?: Membership;
  /**
   * Stays 0 if the company has no cost center set up for memberships.
   */
  private setupCostCenterTarVEXId = 0;

  constructor() {
    const moduleName = this.isQuotesInService ? 'QS' : 'SA';
    // Done before `load()` starts, so the project and its cost centers carry the module from the
    // beginning.
    for (const written of [this.project, ...this.project.getProjectCostCenters()]) written.moduleName = moduleName;
    void this.load();
  }

  /**
   * Works out the totals again, because the pages after this one may have changed prices, or taken over changes of the
   * office.
   */
  ionViewDidEnter(): void {
    // The list is fetched again in case options were added or replaced, and the totals of the cost
    // centers are renewed before they are summed.
    this.estimates = this.project.getProjectCostCenters(null, false);
    this.project.updateCostCentersTotals(null, this.isQuotesInService);
    this.calculateGrandTotal();
  }

  protected async load(): Promise<void> {
    this.hasFailed = false;
    try {
      // The two don't depend on each other, so they run together. `loadCompany()` handles its own
      // failure, so of the two only the memberships can make the presentation fail.
      const [memberships] = await Promise.all([this.loadMemberships(), this.loadCompany()]);
      // Needs `ownMembership`, which `loadMemberships()` has set by now.
      this.noteMembership();
      // Many options take a while to build: the page shows first.
      await this.commonService.sleep(100);
      // Begins to listen before `loading` ends, because the cards are built from then on and the
      // first events could otherwise be missed.
      const areCardsBuilt = this.areCardsBuilt();
      this.loading = false;
      await areCardsBuilt;
      // Waits for the cards, so that those listening for the best discount, which is published at
      // the end of this call, are already there.
      this.initMembershipsSlider(memberships);
      this.calculateGrandTotal();
      this.rendering = false;
    } catch (error) {
      this.logService.err('A presentation could not be put together.', error);
      this.hasFailed = true;
    }
  }

  protected takeChoice(): void {
    this.calculateGrandTotal();
    // For a quote in Service, the choice is also handed on to be kept. The total doesn't wait for
    // that.
    if (this.isQuotesInService) void this.quoteAcceptance.keep(this.project);
  }

  /**
   * Knows three cases. A new membership is added to the project as a cost center. The customer's
   * own is applied without being sold. Unticking either returns to the own one, not applied:
   * someone with Silver who gives up Gold has Silver noted again.
   */
  protected toggleMembershipSelection(offer: PresentationMembership, isChecked: boolean): void {
    const { customerChoice, project } = this;
    this.chosenMembership = isChecked ? offer : undefined;
    if (isChecked && !offer.isExisting)
      void customerChoice.addMembershipCostCenter(project, offer.membership, this.setupCostCenterTarVEXId);
    else void customerChoice.useOwnMembership(project, this.ownMembership, isChecked);
    // Neither call above is awaited, so the total counts what they change in the project before
    // their first wait. Changes made later than that would be missing from it.
    this.calculateGrandTotal();
  }

  protected calculateGrandTotal(): void {
    const { estimates, isQuotesInService, project } = this;
    const { total: taxExc, totalInc: taxInc } = project.getProjectTotals(true, isQuotesInService);
    // Both amounts are passed on; which of them is shown is left to `NumbersService`.
    this.formattedGrandTotal = this.numbersService.formatCurrency({ taxExc, taxInc }, { companyId: project.companyId });
    this.totalSelectedEstimates = estimates.filter(({ isSelected }) => isSelected).length;
    // A chosen membership is not enough: the customer's own one is chosen too, but adds no
    // selected cost center, and so nothing is bought.
    this.showMembershipCostCenter = !!this.chosenMembership && !!project.getProjectCostCenters(true, true).length;
    // If there are options, at least one must be selected, and a membership alone won't do: with
    // two options, none selected and Gold bought, this is false. Without options, buying a
    // membership is enough.
    this.isOKToProceed = estimates.length ? this.totalSelectedEstimates > 0 : this.showMembershipCostCenter;
  }

  protected async goToBilling(): Promise<void> {
    const { isQuotesInService, project } = this;
    // Replacing the parameters doesn't affect `isQuotesInService` here, which was settled when the
    // page was created. The project is set again because the service may hold another by now.
    this.projectsService.navParams = { isQuotesInService, isNavFromPresentation: true };
    this.projectsService.project = project;
    await this.navController.navigateForward('/billing');
  }

  /**
   * Leaves the presentation. For a quote in Service, the customer's choice is discarded, because it only counts on the
   * pages that follow this one.
   */
  protected async goBack(): Promise<void> {
    // Both steps are awaited before the page closes, so the page below doesn't appear while the
    // choice is still being discarded.
    if (this.isQuotesInService) {
      await this.apiMessageDbService.clearQuotesInServiceMessages(this.project);
      await this.quoteAcceptance.forget(this.project);
    }
    await this.navController.pop();
  }

  /** The memberships of the company, the highest discount first. */
  private async loadMemberships(): Promise<Membership[]> {
    const [memberships, setupCostCenters, isShared] = await Promise.all([
      this.membershipsService.get(),
      this.setupCostCentersService.get(),
      this.configService.isSharedSetup(),
    ]);
    // Only an explicit false limits the records to the project's company. An undefined answer
    // counts as shared.
    const isOfCompany = ({ companyId }: { companyId: number }) =>
      isShared !== false || companyId === this.project.companyId;
    this.setupCostCenterTarVEXId = setupCostCenters.find(one => one.isMembership && isOfCompany(one))?.tarVEXId ?? 0;
    // `filter` makes a new array, so turning and sorting it leaves the service's list alone. The
    // sort is stable, so equal discounts keep the turned order: A 10, B 10, C 20 becomes C, B, A.
    const offered = memberships
      .filter(isOfCompany)
      .reverse()
      .sort((a, b) => b.discount - a.discount);
    const customer = this.project.customerDetails;
    // Searched among all memberships of the company, archived ones included, so that one no longer
    // sold is still recognized. The result is the same object as in the list, and later
    // comparisons by identity rely on that.
    if (customer?.hasValidMembership())
      this.ownMembership = offered.find(({ tarVEXId }) => tarVEXId === customer.activeMembership.tarVEXId);
    return offered;
  }

  /**
   * A missing logo or name is logged and doesn't stop the presentation. If the name fails after
   * the logo was read, the logo is still shown.
   */
  private async loadCompany(): Promise<void> {
    const { companyId } = this.project;
    try {
      this.logo = (await this.userService.getCompanyLogo(companyId)) ?? '';
      this.companyName = (await this.userService.getCompanyNameById(companyId)) ?? '';
    } catch (error) {
      this.logService.err('The company of a presentation is not known.', error);
    }
  }

  /**
   * Waits until all cards are built. Each of them publishes an event, and all are built when a second has passed
   * without one.
   */
  private areCardsBuilt(): Promise<unknown> {
    const { EVENT_PRESENTATION_COMPLETE } = this.eventService.events;
    // Without options no card will publish anything, and the wait would have no end. The value put
    // in front starts the second of silence by itself.
    const built = this.estimates.length
      ? EVENT_PRESENTATION_COMPLETE
      : EVENT_PRESENTATION_COMPLETE.pipe(startWith('rendered'));
    // Each event starts the second again: with events after 0, 400 and 1100 milliseconds, this
    // ends at 2100.
    return firstValueFrom(built.pipe(debounceTime(1000)));
  }

  /**
   * Notes the customer's own membership in the project, unless a membership is already applied. Nobody has chosen
   * anything yet, so nothing is stored.
   */
  private noteMembership(): void {
    const { tarVEXId, isMembershipApplied } = this.project.projectMembership;
    const isValid = !!this.project.customerDetails?.hasValidMembership();
    // An applied membership with an id is left alone, and so is a project whose customer has no
    // valid one. If one is marked as applied but its id is 0, the note is written anew.
    if (isMembershipApplied ? tarVEXId : !isValid) return;
    // A valid membership that is not among those of the company is noted as 0 with no discount.
    const { tarVEXId: own = 0, discount = 0 } = this.ownMembership ?? {};
    this.project.projectMembership = { tarVEXId: own, discount, isMembershipApplied: false };
  }

  private initMembershipsSlider(memberships: Membership[]): void {
    const { companyId, projectMembership } = this.project;
    // Reads the project's note as it is now, so `noteMembership()`, which replaces that object,
    // must have run before.
    const isApplied = ({ tarVEXId }: Membership) =>
      projectMembership.isMembershipApplied && tarVEXId === projectMembership.tarVEXId;
    // An archived membership is left out unless it is applied already or is the customer's own.
    const offered = memberships.filter(one => !one.isArchived || isApplied(one) || one === this.ownMembership);
    // The list comes sorted by discount, so the first has the highest. Without any offers it is 0.
    const bestDiscount = offered[0]?.discount ?? 0;
    // A membership that is sold with the project keeps its price.
    const [sold] = this.project.getProjectCostCenters(null, true).flatMap(({ memberships }) => memberships);
    this.sliderMemberships = offered.map(membership => {
      // Applies to the applied membership alone; the others show their current price. The values
      // are written into the membership itself below, not into a copy, so that comparing it with
      // `ownMembership` still works and a later choice uses the price that was shown.
      const { discount, sellPrice, sellPriceInc } = isApplied(membership) && sold ? sold : membership;
      const price = { taxExc: sellPrice, taxInc: sellPriceInc };
      return {
        membership: Object.assign(membership, { discount, sellPrice, sellPriceInc }),
        isExisting: membership === this.ownMembership,
        price: this.numbersService.formatCurrency(price, { companyId }),
        duration: this.membershipsService.getFullDuration(membership),
      };
    });
    // Ticks the membership again that an earlier visit has applied. It is taken from the new list,
    // because the slider compares by identity.
    this.chosenMembership = this.sliderMemberships.find(({ membership }) => isApplied(membership));
    this.eventService.publish('EVENT_PRESENTATION_BEST_MEMBERSHIP_DISCOUNT_MODIFIED', bestDiscount);
  }
}
