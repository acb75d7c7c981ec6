import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

export interface AgendaCard {
  /** The kind of work, and its number at the server. The test ids are made of both. */
  kind?: 'Activity' | 'Job' | 'Quote';
  id?: number | null;
  /** The first line, such as "07:30 - 09:30" or "Due 05/03/2026". */
  time: string;
  /** What the work is called, such as "Job #1004". */
  reference: string;
  /** The name of an icon in front of the reference. */
  icon?: string;
  companyName?: string | null;
  /** The customer, or the name of an activity. */
  title: string;
  work?: string;
  siteName?: string;
  address?: string;
  /** A line in small text below the address. */
  note?: string;
  isDraft?: boolean;
}

/** One piece of work on an agenda. Icon buttons for anything else that can be done with it go between the tags. */
@Component({
  selector: 'agenda-card',
  templateUrl: './agenda-card.component.html',
  styleUrl: './agenda-card.component.scss',
  imports: [IonBadge, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaCardComponent {
  @Input({ required: true }) card!: AgendaCard;
  /** The colour of the project's status, shown along the edge. */
  @Input() colour?: string | null;
  @Input() disabled = false;

  @Output() readonly opened = new EventEmitter<void>();
}
