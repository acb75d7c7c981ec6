import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ItemPictureService } from '../../../areas/prices/item-picture.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { MaterialGroup, MaterialStorageLine } from '../../../areas/stock/material-lines';
import { Schedule } from '../../../areas/time/schedule';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { MaterialCountsService } from './material-counts.service';

/** The window of a material on a card: its picture, and how much was used from each storage device. */
@Component({
  selector: 'page-materials-item-multiple-storage',
  templateUrl: './materials-item-multiple-storage.page.html',
  styleUrls: ['../../../components/window-table.scss', './materials-item-multiple-storage.page.scss'],
  imports: [IonButton, IonContent, IonIcon, IonSpinner, PageHeaderComponent, QuantityFieldComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsItemMultipleStoragePage implements OnInit {
  protected readonly counts = inject(MaterialCountsService);
  private readonly modalController = inject(ModalController);
  protected readonly pictures = inject(ItemPictureService);

  @Input({ required: true }) materialItem!: MaterialGroup;
  @Input({ required: true }) schedule!: Schedule;
  @Input({ required: true }) projectInfo!: ProjectTS;

  protected image = '';
  protected isLoading = false;
  private hasEdit = false;

  async ngOnInit(): Promise<void> {
    this.image = await this.pictures.checkImageInTable(this.materialItem.tarVEXId);
  }

  protected async downloadImage(): Promise<void> {
    this.isLoading = true;
    this.image = await this.pictures.downloadImage(this.materialItem.tarVEXId, this.projectInfo.companyId!);
    this.isLoading = false;
  }

  protected addOne(line: MaterialStorageLine, quantity?: number): void {
    this.counts.addOne(line, this.materialItem, this.schedule, quantity);
    this.hasEdit = true;
  }

  protected async subOne(line: MaterialStorageLine, event: Event): Promise<void> {
    this.hasEdit = true;
    await this.counts.subOne(line, this.materialItem, this.schedule, event);
  }

  protected async done(): Promise<void> {
    await this.modalController.dismiss(this.hasEdit);
  }
}
