import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnChanges, Output, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { Task } from '../../areas/tasks/task';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { TasksService } from '../../areas/tasks/tasks.service';

/** A task in a list. If it is done, only its title shows. */
@Component({
  selector: 'task-row',
  templateUrl: './task-row.component.html',
  styleUrl: './task-row.component.scss',
  imports: [DatePipe, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaskRowComponent implements OnChanges {
  private readonly tasksDBService = inject(TasksDBService);
  private readonly tasksService = inject(TasksService);

  /** The task, with the names of the technicians to whom it is assigned. */
  @Input({ required: true }) task!: Task;
  /** The server id of the user. */
  @Input() employeeID?: number | null;

  @Output() readonly chosen = new EventEmitter<Task>();

  protected isClosed = false;
  /** Whether the user has made the task for others. */
  protected isOfOthers = false;
  protected names = '';

  ngOnChanges(): void {
    const { assignTechNames, assignedEmpIDs, statusID } = this.task;
    this.isClosed = this.tasksService.isClosedStatus(statusID);
    this.isOfOthers = !assignedEmpIDs.includes(this.employeeID!);
    this.names = this.tasksDBService.truncateAssignedTechnicianNames(assignTechNames ?? '');
  }
}
