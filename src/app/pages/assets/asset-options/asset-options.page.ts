import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AssetListFilters } from '../../../areas/assets/asset-list-filters';
import { AssetType } from '../../../areas/assets/asset-type';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

const DATES = ['projectLastDate', 'lastTestDate'];

/** The window for the order and the type of the listed assets. It returns the list's filters once they are applied. */
@Component({
  selector: 'app-asset-options',
  templateUrl: './asset-options.page.html',
  imports: [
    FormsModule,
    IonButton,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetOptionsPage implements OnInit {
  private readonly modalController = inject(ModalController);

  @Input() assetTypes: AssetType[] = [];
  @Input() assetListFilters = new AssetListFilters();
  /**
   * Whether the list shows the assets of a cost centre. Their test date is in `projectLastDate`, that of other assets
   * in `lastTestDate`.
   */
  @Input() viewJobSegment = false;

  protected readonly orderByValues = [
    { id: 'walkOrder', name: translatable('Walk order') },
    { id: 'assetTypeID', name: translatable('Asset Type') },
    { id: 'lastTestDate', name: translatable('Previous test date (Oldest - Newest)') },
    { id: 'lastTestDateDESC', name: translatable('Previous test date (Newest - Oldest)') },
  ];
  protected orderBy = '';
  protected assetTypeID?: number;

  ngOnInit(): void {
    const [order] = this.assetListFilters.getOrder();
    if (order) {
      const column = DATES.includes(order.name) ? 'lastTestDate' : order.name;
      this.orderBy = column + (order.value === 'DESC' ? 'DESC' : '');
    }
    const type = this.assetListFilters.getFilters().find(({ name }) => name === 'assetTypeID');
    this.assetTypeID = type?.value as number | undefined;
  }

  protected applyFilters(): Promise<boolean> {
    const { assetListFilters, assetTypeID, orderBy } = this;
    if (orderBy) {
      const date = this.viewJobSegment ? 'projectLastDate' : 'lastTestDate';
      const name = orderBy.startsWith('lastTestDate') ? date : orderBy;
      assetListFilters.setOrder([{ name, value: orderBy.endsWith('DESC') ? 'DESC' : 'ASC' }]);
    }
    if (assetTypeID !== undefined) {
      const others = assetListFilters.getFilters().filter(({ name }) => name !== 'assetTypeID');
      assetListFilters.setFilters([...others, { name: 'assetTypeID', value: assetTypeID }]);
    }
    return this.modalController.dismiss(assetListFilters);
  }

  protected goBack(): Promise<boolean> {
    return this.modalController.dismiss();
  }
}
