import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Contract, ContractStatus } from '../../../areas/customers/contract';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

const NO_CONTRACT: Contract = { id: 0, name: '', status: ContractStatus.active };

/** The window in which the technician chooses the contract of an asset. It returns nothing if he closes it. */
@Component({
  selector: 'app-contracts',
  templateUrl: './contracts.page.html',
  imports: [IonContent, IonItem, IonLabel, IonList, IonListHeader, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ContractsPage implements OnInit {
  protected readonly modalController = inject(ModalController);

  @Input() customerContracts: Contract[] = [];
  /** The assets of the job. Their contracts are listed first. */
  @Input() projectAssets: { contractId: number | null }[] = [];
  /** The contract of the job. */
  @Input() contractID?: number | null;
  @Input() assetContractID?: number | null;

  protected selectedContracts: Contract[] = [];
  protected unselectedContracts: Contract[] = [];

  ngOnInit(): void {
    const used = [...this.projectAssets.map(({ contractId }) => contractId), this.contractID, this.assetContractID];
    this.selectedContracts = this.customerContracts.filter(({ id }) => used.includes(id));
    this.unselectedContracts = this.customerContracts.filter(({ id }) => !used.includes(id));
  }

  protected selectContract({ id, name, status } = NO_CONTRACT): void {
    void this.modalController.dismiss({ id, name, status });
  }
}
