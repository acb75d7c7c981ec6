import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { TechnicianFilter, TechnicianListsService } from '../../areas/company/technician-lists.service';
import { translatable } from '../../base/basics/translatable';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { SearchFieldDirective } from '../search-field/search-field.directive';
import type { NamedId, TechnicianOptions } from './technician-selection.service';

interface Choice extends NamedId {
  isSelected: boolean;
}

const TEXTS = translatable({
  employees: { heading: 'Employee', emptyText: 'No employees available' },
  contractors: { heading: 'Contractor', emptyText: 'No contractors available' },
  plants: { heading: 'Plant', emptyText: 'No plant available' },
});
const KINDS = Object.keys(TEXTS) as (keyof typeof TEXTS)[];

/**
 * A window with technicians, contractors and plant. Closes with the one that was tapped, or with all that are ticked.
 */
@Component({
  selector: 'page-emp-plant-cont-selection',
  templateUrl: './technician-selection.page.html',
  imports: [
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSearchbar,
    PageHeaderComponent,
    SearchFieldDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TechnicianSelectionPage implements OnInit {
  protected readonly modalController = inject(ModalController);
  private readonly technicianListsService = inject(TechnicianListsService);

  @Input() filter: TechnicianFilter = {};
  /** Whether a tap picks one and closes the window. Otherwise, several can be ticked. */
  @Input() isTimesForOthers = false;
  @Input() employeesSelected: number[] = [];
  @Input() loadOptions: TechnicianOptions['loadOptions'] = {};
  @Input() pageTitle = translatable('Choose technician or plant');

  protected lists: { heading: string; emptyText: string; all: Choice[]; shown: Choice[] }[] = [];

  async ngOnInit(): Promise<void> {
    const records = await this.technicianListsService.getLists(this.filter);
    this.lists = KINDS.filter(kind => this.loadOptions?.[kind] !== false).map(kind => {
      const all = records[kind].map(({ tarVEXId, name }) => ({
        id: tarVEXId!,
        name,
        isSelected: this.employeesSelected.includes(tarVEXId!),
      }));
      return { ...TEXTS[kind], all, shown: all };
    });
  }

  protected filterItems(text?: string | null): void {
    const term = (text ?? '').trim().toLowerCase();
    for (const list of this.lists) list.shown = list.all.filter(({ name }) => name.toLowerCase().includes(term));
  }

  protected create(): void {
    const selected = this.lists.flatMap(({ all }) => all).filter(({ isSelected }) => isSelected);
    const result = selected.map(({ id, name }): NamedId => ({ id, name }));
    // Before the lists have loaded, an empty choice would untick everybody. Undefined leaves the choice as it was.
    void this.modalController.dismiss(this.lists.length ? result : undefined);
  }

  protected dismissToTimesForOthers({ id, name }: NamedId): void {
    void this.modalController.dismiss({ id, name });
  }
}
