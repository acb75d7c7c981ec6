import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { UserService } from '../../base/server/user.service';

/** The sheet that a time field opens. It closes with the time to which its wheels are turned. */
@Component({
  selector: 'app-time-picker',
  templateUrl: './time-picker.component.html',
  styleUrl: './time-picker.component.scss',
  imports: [IonButton, IonButtons, IonDatetime, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimePickerComponent implements OnInit {
  private readonly modalController = inject(ModalController);
  private readonly userService = inject(UserService);

  title!: string;
  time!: string;
  minuteValues!: string;

  protected hourCycle?: 'h23' | 'h12';

  async ngOnInit(): Promise<void> {
    this.hourCycle = await this.userService.getHourCycle();
  }

  protected turn(value: unknown): void {
    this.time = String(value).slice('YYYY-MM-DDT'.length, 'YYYY-MM-DDTHH:mm'.length);
  }

  protected close(role: 'cancel' | 'done'): void {
    void this.modalController.dismiss(this.time, role);
  }
}
