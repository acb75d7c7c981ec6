import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { Task } from '../../../areas/tasks/task';
import { TaskRowComponent } from '../../../components/task-row/task-row.component';

const SAM = 12;
const PRIYA = 13;

const task = (fields: Partial<Task>) =>
  Object.assign(new Task(), { status: 'Pending', statusID: 2, assignedEmpIDs: [SAM], assignTechNames: 'you' }, fields);

@Component({
  selector: 'gallery-tasks',
  template: `
    <ion-list inset>
      @for (task of tasks; track task.id) {
        <task-row [task]="task" [employeeID]="employeeID" />
      }
    </ion-list>
  `,
  imports: [IonList, TaskRowComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryTasksComponent {
  readonly employeeID = SAM;
  readonly tasks = [
    task({ tarVEXId: 412, subject: 'Photograph the compliance plate', dueDate: '2026-12-30' }),
    task({
      subject: 'Book the electrician for the switchboard, and tell Ellen which morning',
      assignedEmpIDs: [PRIYA],
      assignTechNames: 'Priya Nair, Dan Okafor, Mia Lindqvist, Tom Brennan, Grace Adeyemi, Ali Hassan',
    }),
    task({ tarVEXId: 398, subject: 'Check pressure at the meter', statusID: 8 }),
  ];
}
