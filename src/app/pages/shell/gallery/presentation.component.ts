/*
 * Builds one quote with one cost centre and gives the same two objects to both presentations.
 * Order matters: the project is created first, the estimate is taken from it, and the constructor
 * then has the totals calculated before the template is rendered. A change that one presentation
 * makes to the shared objects is therefore there for the other as well.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { SalesProject } from '../../../areas/sales/sales-project';
import { fromServer } from '../../../base/store/from-server';
import { CostCentrePresentationComponent } from '../../../components/cost-centre-presentation/cost-centre-presentation.component';

/**
 * Makes a line with quantity 1 whose SellPriceInc is 10% above SellPrice, so 80 becomes 88. The
 * extra fields are spread last and can therefore replace any of the three.
 */
const line = (SellPrice: number, more: object) => ({ Qty: 1, SellPrice, SellPriceInc: SellPrice * 1.1, ...more });

/** Shows an option of a quote twice: as the customer chooses it, and as he signs it. */
@Component({
  selector: 'gallery-presentation',
  template: `
    <ion-list-header>Options of a quote</ion-list-header>
    <cost-centre-presentation view="option" [estimate]="estimate" [membershipsLength]="1" [project]="project" />
    <cost-centre-presentation [estimate]="estimate" [project]="project" />
  `,
  imports: [CostCentrePresentationComponent, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPresentationComponent {
  /**
   * The valve carries its regular prices by hand, 225 and 247.5, in the same ratio of 1.1 that the
   * helper uses; they have to be changed together. Its SellPrice of 195 lies 30 below the regular
   * one. The three lines come to 1680 + 195 + 80 = 1955 by SellPrice.
   */
  protected readonly project = fromServer(SalesProject, {
    MembershipId: 3,
    MembershipDiscount: 10,
    IsMembershipApplied: true,
    Sections: [
      {
        SectionName: 'Ground floor',
        CostCenters: [
          {
            Name: 'New electric unit, 250 litres',
            Description: 'Same place, same size. Ten years of <b>warranty</b> on the cylinder.',
            Catalogs: [
              line(1680, { StockItem: { Name: 'Electric hot water unit 250 L', PartNo: 'HWE250' } }),
              line(195, {
                IsAddOnApplied: true,
                RegularSellPrice: 225,
                RegularSellPriceInc: 247.5,
                StockItem: { Name: 'Tempering valve 20 mm', PartNo: 'TMV20' },
              }),
            ],
            OneOffs: [line(80, { Description: 'Removal of the old unit' })],
          },
        ],
      },
    ],
  });
  /**
   * The sample's single cost centre. This field reads project, so it has to stay below it.
   */
  protected readonly estimate = this.project.getProjectCostCenters()[0];

  constructor() {
    // The sample contains prices per line but no totals, so they are worked out here. Field
    // initialisers run before the constructor body, so project is already set.
    this.project.updateCostCentersTotals();
  }
}
