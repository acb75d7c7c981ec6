import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

export interface AgendaCard {
  /** What it is, and its number at the server: tests from outside know it by both. */
  kind?: 'Activity' | 'Job' | 'Quote';
  id?: number | null;
  /** The hours, or the day when it is due. */
  time: string;
  /** As "Job #1004". */
  reference: string;
  /** An icon in front of it. */
  icon?: string;
  companyName?: string | null;
  /** The customer, or the name of an activity. */
  title: string;
  work?: string;
  siteName?: string;
  address?: string;
  /** Small, below the rest. */
  note?: string;
  isDraft?: boolean;
}

/** One piece of work on an agenda. What else can be done with it are icon buttons between the tags. */
@Component({
  selector: 'agenda-card',
  templateUrl: './agenda-card.component.html',
  styleUrl: './agenda-card.component.scss',
  imports: [IonBadge, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaCardComponent {
  @Input({ required: true }) card!: AgendaCard;
  /** Of the project's status. */
  @Input() colour?: string | null;
  @Input() disabled = false;

  @Output() readonly opened = new EventEmitter<void>();
}
