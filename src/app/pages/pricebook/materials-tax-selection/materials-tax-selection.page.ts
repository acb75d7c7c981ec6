import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TaxCode } from '../../../areas/prices/tax-code';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import type { TaxChoice } from '../materials-tax-edit/materials-tax-edit.page';
import { TaxCodeListComponent } from '../tax-code-list.component';

/** Chooses a tax for a cost centre. `MaterialsTaxEditPage`, from which it was opened, makes the change. */
@Component({
  selector: 'page-materials-tax-selection',
  template: `
    <ion-header [heading]="choice.selectedTaxType" />
    <ion-content>
      <tax-code-list
        hidesZero
        nameKey="name"
        [taxCodes]="choice.listOfTaxCode"
        [selected]="choice.selectedTaxCodeID"
        [isUSBuild]="choice.isUsBuild"
        (chosen)="updateSelection($event)"
      />
    </ion-content>
  `,
  imports: [IonContent, PageHeaderComponent, TaxCodeListComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsTaxSelectionPage {
  private readonly eventService = inject(EventService);

  protected readonly choice = inject(NavParamsService).get<TaxChoice>('taxChoice');

  protected updateSelection(selectedTaxCode: TaxCode): void {
    this.choice.selectedTaxCodeID = selectedTaxCode.tarVEXId;
    const taxCategory = this.choice.selectedTaxType;
    this.eventService.publish('UPDATE_COST_CENTER_TAX_CODE', { selectedTaxCode, taxCategory });
  }
}
