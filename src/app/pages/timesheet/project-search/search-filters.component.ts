import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { Zone } from '../../../areas/customers/zone';
import { NO_FILTERS, ORDERS, ProjectFilters } from '../../../areas/projects/project-filters.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import {
  DateChange,
  DatepickerButtonComponent,
} from '../../../components/datepicker-button/datepicker-button.component';

/** The filters of the job search. They count once they are applied. */
@Component({
  selector: 'search-filters',
  templateUrl: './search-filters.component.html',
  styleUrl: './search-filters.component.scss',
  host: { class: 'column' },
  imports: [
    DatePipe,
    DatepickerButtonComponent,
    FormsModule,
    IonButton,
    IonItem,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    IonToggle,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SearchFiltersComponent {
  private readonly dateTimeService = inject(DateTimeService);

  @Input() zones: Zone[] = [];
  @Input() set applied(applied: ProjectFilters | null) {
    this.filters = { ...(applied ?? NO_FILTERS) };
  }

  /** The filters to apply, or null if they were cleared. */
  @Output() readonly chosen = new EventEmitter<ProjectFilters | null>();
  @Output() readonly closed = new EventEmitter<void>();

  protected filters = { ...NO_FILTERS };
  protected readonly orders = Object.entries(ORDERS).map(([id, name]) => ({ id: Number(id), name }));

  protected dateOf({ dateChange }: DateChange): string {
    return dateChange ? this.dateTimeService.convertToDBdateFormat(dateChange) : '';
  }
}
