/*
 * Shows the tasks of one job or quote, split into those of the whole project and those of its cost
 * centres, which are grouped by section. `loadData` reads the tasks from the database, filters and
 * sorts them and passes them to `show`, which builds the groups for the template. Entering the
 * page, changing the filter and refreshing all go through `loadData`; refreshing downloads first
 * if there is a signal. Opening or creating a task hands the project on through the navigation
 * parameters.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Task } from '../../../areas/tasks/task';
import { TasksAPIService } from '../../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { LoadStatus } from '../../../base/basics/load-status';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { UserService } from '../../../base/server/user.service';
import { sortedBy } from '../../../base/store/sorted-by';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { TaskRowComponent } from '../../../components/task-row/task-row.component';

/**
 * One foldable group inside a section. `id` is the `sectionDepartmentID` that its tasks share, and
 * also the key into `taskViewEnable`.
 */
interface CostCentreTasks {
  id: number;
  name: string;
  tasks: Task[];
}

/** What is to be done on a job or quote besides the work itself: the technician's own tasks and those he gave to others. */
@Component({
  selector: 'app-task-list',
  templateUrl: './task-list.page.html',
  styles: 'ion-list-header { min-height: 0 }',
  imports: [
    AnimateDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSpinner,
    IonToggle,
    PageHeaderComponent,
    TaskRowComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaskListPage implements ViewWillEnter {
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  /** The cost centre from whose card the page was opened. */
  protected readonly currentCostcenterID = this.navParamsService.get<number | null>('costCenterID', null);

  /**
   * `projectInfo` has to be declared above this field, since fields are initialised in order.
   */
  protected readonly pageTitle = this.projectInfo.isQuote ? translatable('Quote Tasks') : translatable('Job Tasks');
  protected employeeID?: number | null;
  /**
   * False shows the tasks of all technicians that the query returns, true just those assigned to
   * the user.
   */
  protected isDisplayAssigned = false;
  /**
   * Undefined until the first load, which tells "not loaded yet" from an empty list.
   */
  protected tasks?: Task[];
  protected allJobTasks: Task[] = [];
  protected allCostcenterGroupedTasks: { name: string; costCentres: CostCentreTasks[] }[] = [];
  protected tasksStatus?: LoadStatus;
  /** Whether the tasks of the whole project are unfolded. `taskViewEnable` says so for cost centres, by their ids. */
  protected jobTaskViewEnable = false;
  /**
   * A missing id means folded. Reloading doesn't touch this record, so unfolded groups stay open
   * after a refresh or a change of the filter.
   */
  protected readonly taskViewEnable: Record<number, boolean> = {};

  /**
   * Ionic keeps a page alive beneath the one opened from it, so `ngOnInit` wouldn't run again on
   * the way back. This hook does, and picks up tasks changed or created in between.
   */
  async ionViewWillEnter(): Promise<void> {
    await this.loadData();
  }

  private async loadData(): Promise<void> {
    const { tarVEXId, isQuote } = this.projectInfo;
    // Needed before the filter below, which compares the assigned ids with it.
    this.employeeID = await this.userService.getEmployeeId();
    const all = await this.tasksDBService.getUserRelatedProjectTasks(tarVEXId!, isQuote);
    const tasks = all.filter(
      ({ assignedEmpIDs }) => !this.isDisplayAssigned || assignedEmpIDs.includes(this.employeeID!),
    );
    await this.tasksDBService.loadAssignedTechnicianNames(tasks, this.employeeID ?? undefined);
    // Sorting comes before grouping, because `grouped` keeps the order it is given. Tasks inside
    // each group are thus in the order of their numbers.
    this.show(sortedBy(tasks, ['tarVEXId']));
  }

  private show(tasks: Task[]): void {
    this.tasks = tasks;
    // Both null and 0 mean that the task belongs to no cost centre.
    this.allJobTasks = tasks.filter(({ sectionDepartmentID }) => !sectionDepartmentID);
    // Sections appear in the order of their first task, cost centres by id. With tasks 31 and 32
    // in centre 12 and task 34 in centre 5, grouping yields 12 before 5 and the inner sort turns
    // that round. A centre whose name the project doesn't know gets an empty name.
    this.allCostcenterGroupedTasks = grouped(
      tasks.filter(({ sectionDepartmentID }) => sectionDepartmentID),
      ({ sectionName }) => sectionName,
    ).map(([name, ofSection]) => ({
      name,
      costCentres: sortedBy(
        grouped(ofSection, ({ sectionDepartmentID }) => sectionDepartmentID!).map(([id, ofCostCentre]) => ({
          id,
          name: this.projectInfo.getCostCenterName(id) ?? '',
          tasks: ofCostCentre,
        })),
        ['id'],
      ),
    }));
  }

  protected async onDisplayChange(): Promise<void> {
    // The flag is flipped before loading, because `loadData` reads it while filtering.
    this.isDisplayAssigned = !this.isDisplayAssigned;
    await this.loadData();
  }

  /** Downloads the tasks and shows them. Without a signal, it shows those on the device. */
  protected async refreshProjectTasks(): Promise<void> {
    this.tasksStatus = 'loading';
    await this.loadingService.present({ content: this.translate.instant('Updating tasks...') });
    try {
      // Takes the first value of the stream and doesn't keep listening. If the download fails, the
      // reload below is skipped and the list stays as it was, while the error goes on to the
      // caller.
      if (await firstValueFrom(this.networkService.isOnline$))
        await this.tasksAPIService.downloadProjectTasks(this.projectInfo, this.projectInfo.isQuote);
      await this.loadData();
    } finally {
      // Runs after a failure too, so neither the status nor the loader remains in the loading
      // state.
      this.tasksStatus = 'complete';
      await this.loadingService.dismiss();
    }
  }

  protected async openTask(task: Task): Promise<void> {
    // Set before navigating, because the details page reads these values while it is constructed.
    // `page` is the address its "Done" button leads back to.
    this.navParamsService.navParams = { task, projectInfo: this.projectInfo, page: '/task-list' };
    await this.navController.navigateForward('/task-details');
  }

  protected async createNewTask(): Promise<void> {
    this.navParamsService.navParams = { projectInfo: this.projectInfo };
    await this.navController.navigateForward('/task-create');
  }
}

/**
 * Collects items under their key, in the order in which the keys first occur. Items keep their
 * order within a group: keys a, b, a give a with the first and third item, then b with the second.
 * An empty list gives no groups. Keys are compared as in a `Map`, so the number 5 and the text "5"
 * would be two groups.
 */
function grouped<T, K>(items: T[], keyOf: (item: T) => K): [K, T[]][] {
  const groups = new Map<K, T[]>();
  for (const item of items) groups.set(keyOf(item), [...(groups.get(keyOf(item)) ?? []), item]);
  return [...groups];
}
