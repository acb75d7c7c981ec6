import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { BlockTimesComponent } from './block-times.component';

/** Times of day, "HH:mm". An end of "00:00" is the end of the day. */
export interface TimeSpan {
  startTime: string | null;
  endTime: string | null;
}

/** The start and end of a new block, which can be discarded. */
@Component({
  selector: 'app-manual-time-entry',
  template: `
    <app-pt-manual-time-entry
      [isNew]="true"
      [minuteValues]="minuteValues"
      [initialStartTime]="initialStartTime"
      [initialEndTime]="initialEndTime"
      (newTime)="newTime.emit($event)"
    />
    <ion-button fill="clear" color="danger" (click)="discardTimeBlock.emit()">{{ 'Discard' | translate }}</ion-button>
  `,
  styles: ':host { display: block; } ion-button { margin-inline-start: -14px; }',
  imports: [BlockTimesComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ManualTimeEntryComponent {
  /** The minutes that can be picked, as "0,15,30,45". */
  @Input() minuteValues = '';
  @Input() initialStartTime: string | null = null;
  @Input() initialEndTime: string | null = null;

  @Output() readonly newTime = new EventEmitter<TimeSpan>();
  /** "Discard" was tapped. The page asks whether that is meant. */
  @Output() readonly discardTimeBlock = new EventEmitter<void>();
}
