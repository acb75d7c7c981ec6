import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnInit,
  Output,
  inject,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../areas/projects/project-ts';
import { Task } from '../../areas/tasks/task';
import { TasksAPIService } from '../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { TasksService } from '../../areas/tasks/tasks.service';
import { Schedule } from '../../areas/time/schedule';
import { LoadStatus } from '../../base/basics/load-status';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { UserService } from '../../base/server/user.service';
import { sortedBy } from '../../base/store/sorted-by';
import { AnimateDirective } from '../animate/animate.directive';
import { TaskRowComponent } from '../task-row/task-row.component';

/** The tasks of one cost centre, on its card. */
@Component({
  selector: 'task-list',
  templateUrl: './task-list.component.html',
  styleUrl: './task-list.component.scss',
  imports: [
    AnimateDirective,
    IonBadge,
    IonButton,
    IonCard,
    IonIcon,
    IonItem,
    IonLabel,
    IonSkeletonText,
    TaskRowComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaskListComponent implements OnChanges, OnInit {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly tasksService = inject(TasksService);
  private readonly userService = inject(UserService);

  @Input() projectInfo?: ProjectTS;
  /** The schedule that is handed on to the page with all tasks. */
  @Input() schedule?: Schedule | null;
  @Input() costCenterID?: number | null;

  /** Set this to true to read the tasks again. `tasksInfoChange` then sets it back to false. */
  @Input() tasksInfo = false;
  @Output() readonly tasksInfoChange = new EventEmitter<boolean>();

  protected pendingTasks: Task[] = [];
  protected completedTasks: Task[] = [];
  protected employeeID?: number | null;
  protected costCenterName = '';
  protected taskViewEnable = false;
  protected tasksStatus?: LoadStatus;

  async ngOnInit(): Promise<void> {
    if (await firstValueFrom(this.networkService.isOnline$)) await this.refreshTasks();
  }

  async ngOnChanges(): Promise<void> {
    await this.loadTasks();
    this.tasksInfo = false;
    this.tasksInfoChange.emit(false);
  }

  /** Downloads the tasks and shows them. Without a signal, it shows them as they are on the device. */
  protected async refreshTasks(): Promise<void> {
    const { projectInfo } = this;
    if (!projectInfo) return;
    this.tasksStatus = 'loading';
    try {
      if (await firstValueFrom(this.networkService.isOnline$))
        await this.tasksAPIService.downloadProjectTasks(projectInfo, projectInfo.isQuote);
      await this.loadTasks();
    } finally {
      this.tasksStatus = 'complete';
    }
  }

  protected openTask(task: Task): Promise<boolean> {
    const { projectInfo, costCenterID } = this;
    const page = `/service-${projectInfo!.isQuote ? 'quote' : 'job'}-cards/${costCenterID}`;
    return this.open('/task-details', { task, projectInfo, page });
  }

  protected createTask(): Promise<boolean> {
    const { projectInfo, costCenterID } = this;
    return this.open('/task-create', { projectInfo, costCenterID });
  }

  protected viewAllTasks(): Promise<boolean> {
    const { projectInfo, schedule, costCenterID } = this;
    return this.open('/task-list', { projectInfo, schedule, costCenterID });
  }

  private open(address: string, params: Record<string, unknown>): Promise<boolean> {
    this.navParamsService.navParams = params;
    return this.navController.navigateForward(address);
  }

  private async loadTasks(): Promise<void> {
    const { projectInfo, costCenterID } = this;
    if (!projectInfo || !costCenterID) return;
    this.employeeID = await this.userService.getEmployeeId();
    this.costCenterName = projectInfo.getCostCenterName(costCenterID) ?? '';
    const { tarVEXId, isQuote } = projectInfo;
    const tasks = await this.tasksDBService.getUserRelatedCostCenterTasks(tarVEXId!, isQuote, costCenterID);
    await this.tasksDBService.loadAssignedTechnicianNames(tasks, this.employeeID ?? undefined);
    const sorted = sortedBy(tasks, ['tarVEXId']);
    this.pendingTasks = sorted.filter(({ statusID }) => this.tasksService.isPendingStatus(statusID));
    this.completedTasks = sorted.filter(({ statusID }) => this.tasksService.isClosedStatus(statusID));
  }
}
