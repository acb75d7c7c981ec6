import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnChanges, Output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { ScheduleRate } from '../../areas/time/schedule-rate';

/** Chooses the rate at which time is recorded. A rate that the company no longer offers can stay. */
@Component({
  selector: 'rate-select',
  template: `
    <ion-item lines="none">
      <ion-select
        interface="action-sheet"
        labelPlacement="stacked"
        [interfaceOptions]="{ header: 'Record time as' | translate }"
        [label]="('Record time as' | translate) + ':'"
        [cancelText]="'Cancel' | translate"
        [disabled]="disabled"
        [value]="rateId"
        (ionChange)="chosen.emit($event.detail.value)"
      >
        @if (isArchived) {
          <ion-select-option [value]="rateId">{{ rateName }}</ion-select-option>
        }
        @for (rate of rates; track rate.tarVEXId) {
          <ion-select-option [value]="rate.tarVEXId">{{ rate.name }}</ion-select-option>
        }
      </ion-select>
    </ion-item>
  `,
  imports: [IonItem, IonSelect, IonSelectOption, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RateSelectComponent implements OnChanges {
  @Input() rates: Pick<ScheduleRate, 'tarVEXId' | 'name'>[] = [];
  @Input() rateId?: number | null;
  @Input() rateName?: string;
  @Input() disabled = false;

  @Output() readonly chosen = new EventEmitter<number>();

  protected isArchived = false;

  ngOnChanges(): void {
    this.isArchived = !!this.rateId && !this.rates.some(({ tarVEXId }) => tarVEXId === this.rateId);
  }
}
