import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTimes } from '../../../../areas/time/project-times.service';
import { CostCenterTime, ScheduleBlock } from '../../../../areas/time/schedule-block';
import { copyOf } from '../../../../base/store/copy-of';
import { CostCentreSelectionService } from '../../../../components/cost-centre-selection/cost-centre-selection.service';
import { PageHeaderComponent } from '../../../../components/page-header/page-header.component';
import { CostCentreTimesComponent } from '../cost-centre-times.component';

/** The window in which a block is divided among cost centres. It begins with the one that the block has. */
@Component({
  selector: 'page-split-time-modal',
  templateUrl: './split-time.page.html',
  imports: [CostCentreTimesComponent, IonButton, IonContent, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SplitTimePage implements OnInit {
  private readonly costCentreSelection = inject(CostCentreSelectionService);
  protected readonly modalController = inject(ModalController);

  @Input({ required: true }) times!: ProjectTimes;
  @Input({ required: true }) original!: ScheduleBlock;
  @Input({ required: true }) openWorkNotes!: (entry: CostCenterTime) => Promise<void>;

  protected block!: ScheduleBlock;

  ngOnInit(): void {
    this.block = copyOf(this.original);
    const { associatedId, labourTypeId, labourTypeName } = this.block;
    this.block.costCenters = [{ costCenterId: associatedId!, labourTypeId, labourTypeName }];
  }

  protected async openCcSelection(): Promise<void> {
    const ids = await this.costCentreSelection.select(this.times.projectInfo, this.block);
    if (ids) this.times.setCostCentres(this.block, ids);
  }
}
