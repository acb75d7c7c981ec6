/*
 * Starts from the cost centres that the block already has and shows the project's available ones
 * in two groups. The length of the block divided by the company's time step gives the limit, and
 * every tick is checked against it. Reaching the limit sets `isFull` and explains it in a toast,
 * and removing a cost centre clears it again. The block itself is not changed here.
 */
import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { CostCenterAccessService } from '../../areas/projects/cost-center-access.service';
import { ProjectSection } from '../../areas/projects/project-section';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { PageHeaderComponent } from '../page-header/page-header.component';

/**
 * Lets the technician choose the cost centres that share the time of a block. There can be as many as the block has
 * time steps.
 */
@Component({
  selector: 'page-cc-selection',
  templateUrl: './cost-centre-selection.page.html',
  imports: [IonButton, IonCheckbox, IonContent, IonItem, IonList, IonListHeader, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreSelectionPage implements OnInit {
  private readonly costCenterAccessService = inject(CostCenterAccessService);
  protected readonly modalController = inject(ModalController);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  @Input() project!: ProjectTS;
  @Input() block!: ScheduleBlock;

  /** First the ordinary sections, then the variations. */
  protected groups: ProjectSection[][] = [];
  /**
   * Kept in the order of the choice: a new id goes to the end, and removing one leaves the others
   * in their order.
   */
  protected selectedCCs: number[] = [];
  /**
   * Set by any tick and not reset, even if the choice ends up as it began.
   */
  protected hasChanged = false;
  /** Whether the block has all the cost centres that it can have. */
  protected isFull = false;

  /** How many cost centres the block can have. Without times it can have any number. */
  private maxCCs = Infinity;

  async ngOnInit(): Promise<void> {
    const { project, block } = this;
    this.selectedCCs = (block.costCenters ?? []).map(({ costCenterId }) => costCenterId);
    const { sections } = await this.costCenterAccessService.filterAvailableCostcentres(project);
    // The double negation counts a section without the flag as an ordinary one. Sections with no
    // cost centres left are dropped.
    this.groups = [false, true].map(isVariation =>
      sections.filter(section => !!section.isVariation === isVariation && section.costCenters.length),
    );
    // Only null means that no time was entered, which leaves the limit at infinity. Zero hours go
    // on and give a limit of 0.
    if (block.hours === null) return;
    const { step } = await this.timesheetConfigService.getTimeSteps(project.companyId);
    // Hours become minutes, and a part of a step doesn't count: 1.5 hours in steps of 30 give 3,
    // and 1 hour in steps of 45 gives 1.
    this.maxCCs = Math.floor((block.hours * 60) / step);
    // A block that is already full has to be locked at once, before anything is ticked.
    this.checkNumberOfCC();
  }

  protected addCostCenters(isChecked: boolean, id: number): void {
    this.hasChanged = true;
    if (isChecked) {
      this.selectedCCs.push(id);
      this.checkNumberOfCC();
      return;
    }
    this.selectedCCs = this.selectedCCs.filter(selected => selected !== id);
    this.isFull = false;
    if (!this.selectedCCs.length)
      this.showToast(this.translate.instant('Select at least one cost centre to proceed. '));
  }

  private checkNumberOfCC(): void {
    const { maxCCs, block } = this;
    // One cost centre can be chosen even if the block has no time, so a limit of 0 counts as 1
    // here.
    this.isFull = this.selectedCCs.length >= Math.max(maxCCs, 1);
    if (!this.isFull) return;
    // Tests the limit itself, not the raised one, so that a block without time asks for time
    // instead of naming a limit of 0.
    this.showToast(
      maxCCs
        ? `You can choose up to ${maxCCs} cost centres for ${block.hours} hrs`
        : this.translate.instant('Add time to enable more cost centres'),
    );
  }

  private showToast(text: string): void {
    void this.toastService.presentToast(text, new ToastOptions(false, 'bottom'));
  }
}
