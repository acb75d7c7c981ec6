import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { Company } from '../../base/server/user';

/** A row of a list in which a technician who works for several companies chooses one. */
@Component({
  selector: 'company-select',
  template: `
    <ion-select
      interface="action-sheet"
      [interfaceOptions]="{ header: 'Choose a Company' | translate }"
      [label]="'Company:' | translate"
      [cancelText]="'Cancel' | translate"
      [value]="companyId"
      (ionChange)="chosen.emit($event.detail.value)"
    >
      @for (company of companies; track company.id) {
        <ion-select-option [value]="company.id">{{ company.name }}</ion-select-option>
      }
    </ion-select>
  `,
  styles: ':host { flex: 1; }',
  imports: [IonSelect, IonSelectOption, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CompanySelectComponent {
  @Input({ required: true }) companies!: Pick<Company, 'id' | 'name'>[];
  @Input({ required: true }) companyId!: number;

  @Output() readonly chosen = new EventEmitter<number>();
}
