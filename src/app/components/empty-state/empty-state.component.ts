import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** What an empty list says. Icons are given by their names, and texts are translated already. */
interface EmptyState {
  headerIcon: string;
  header: string;
  message?: string;
  /** An icon after the message, such as that of a button which the message mentions. */
  messageIcon?: string;
  messageEnd?: string;
}

/** Says why a list is empty, and what to do about it. */
@Component({
  selector: 'empty-state',
  templateUrl: './empty-state.component.html',
  styleUrl: './empty-state.component.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EmptyStateComponent {
  @Input() config?: EmptyState | null;
}
