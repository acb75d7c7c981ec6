import { ChangeDetectionStrategy, Component, Input, OnChanges, OnInit, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { MobileStatusName } from '../../../areas/company/mobile-status';
import { CostCenterMaterial } from '../../../areas/projects/cost-center-material';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { JobMaterialsService } from '../../../areas/stock/job-materials.service';
import { Schedule } from '../../../areas/time/schedule';
import { UserService } from '../../../base/server/user.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';

/**
 * The materials that the cost centre is expected to need. The list is open until the technician is on site, and then
 * closes to make room.
 */
@Component({
  selector: 'scope-of-works',
  templateUrl: './scope-of-works.component.html',
  styleUrl: './card-table.scss',
  imports: [AnimateDirective, IonCard, IonIcon, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScopeOfWorksComponent implements OnChanges, OnInit {
  private readonly jobMaterialsService = inject(JobMaterialsService);
  private readonly userService = inject(UserService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) schedule!: Schedule;
  @Input() mobileStatusName = '';

  protected scopeofWorks: CostCenterMaterial[] = [];
  protected scopeOfWorksOpen = true;
  protected currencyLabel = '';

  async ngOnInit(): Promise<void> {
    this.scopeofWorks = this.jobMaterialsService.getScopeOfWorkMaterials(this.projectInfo, this.schedule.associatedId);
    this.currencyLabel = (await this.userService.getCurrencySymbol(this.projectInfo.companyId)) ?? '';
  }

  ngOnChanges(): void {
    const { Travelling, NotStarted, Onsite } = MobileStatusName;
    if (this.mobileStatusName === Travelling || this.mobileStatusName === NotStarted) this.scopeOfWorksOpen = true;
    if (this.mobileStatusName === Onsite) this.scopeOfWorksOpen = false;
  }
}
