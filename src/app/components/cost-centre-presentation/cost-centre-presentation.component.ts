import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { CostCenter } from '../../areas/sales/cost-center';
import { SalesProject } from '../../areas/sales/sales-project';
import { LogService } from '../../base/basics/log.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';

interface PresentationItem {
  /** What is counted has one. */
  qty?: number;
  name: string;
  partNo?: string;
  price: string;
}

/** An option of a quote as the customer sees it, with its price and what is in it. */
@Component({
  selector: 'cost-centre-presentation',
  templateUrl: './cost-centre-presentation.component.html',
  styleUrl: './cost-centre-presentation.component.scss',
  imports: [IonButton, IonCard, IonIcon, SafeHtmlPipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentrePresentationComponent implements OnInit {
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) estimate!: CostCenter;
  @Input({ required: true }) project!: SalesProject;
  @Input() view: 'option' | 'static' = 'static';
  /** How many memberships are offered. */
  @Input() membershipsLength = 0;

  protected estimateName = '';
  protected estimateDescription = '';
  protected presentationItems: PresentationItem[] = [];
  protected viewPricing = true;
  protected toggleShowDetails = false;

  protected get price(): string {
    return this.numbersService.formatCurrency(this.estimate.totals);
  }

  ngOnInit(): void {
    const { estimate } = this;
    this.estimateName = estimate.isMembership ? this.translate.instant('Membership') : estimate.name;
    this.estimateDescription = estimate.isMembership ? (estimate.memberships[0]?.name ?? '') : estimate.description;
    this.presentationItems = this.populatePresentationItems();
    this.securityGroupService
      .getUserSecurityGroup()
      .then(({ general }) => (this.viewPricing = !!general.viewPricing))
      .catch(error => this.logService.err('Whether prices may be seen is not known.', error));
  }

  private populatePresentationItems(): PresentationItem[] {
    const { catalogs, prebuilds, oneOffs } = this.estimate;
    const labour = this.estimate.getLabourTotals();
    const format = (totals: CostCenter['totals']) => this.numbersService.formatCurrency(totals);
    return [
      ...catalogs.map(({ qty, stockItem: { name, partNo }, totals }) => ({ qty, name, partNo, price: format(totals) })),
      ...prebuilds.map(({ qty, prebuildItem: { name, partNo }, totals }) => ({
        qty,
        name,
        partNo,
        price: format(totals),
      })),
      ...oneOffs.map(({ description, totals }) => ({ name: description, price: format(totals) })),
      ...(labour.taxExc > 0 ? [{ name: this.translate.instant('Labour'), price: format(labour) }] : []),
    ];
  }
}
