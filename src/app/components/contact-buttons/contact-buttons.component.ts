import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectContact } from '../../areas/sales/project-contacts';
import { SalesProject } from '../../areas/sales/sales-project';

/** Buttons that call, text or e-mail somebody. The project's log notes calls and texts. */
@Component({
  selector: 'contact-buttons',
  templateUrl: './contact-buttons.component.html',
  styleUrl: './contact-buttons.component.scss',
  imports: [IonButton, IonIcon],
  host: { '[class.flat]': "fill === 'clear'" },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ContactButtonsComponent {
  @Input({ required: true }) contact!: ProjectContact;
  @Input({ required: true }) project!: ProjectTS | SalesProject;

  /** A button without a number or address is greyed out instead of left out. */
  @Input() showAll = false;

  /**
   * With `clear`, the buttons have no frames and leave room in their row for another one, which goes between the tags.
   */
  @Input() fill: 'outline' | 'clear' = 'outline';

  protected readonly agendaTSService = inject(AgendaTSService);

  protected clickPhone(number: string): void {
    const { tarVEXId: projectID, isQuote, companyId: companyID } = this.project;
    void this.agendaTSService.clickPhone(this.contact.name, number, { projectID, isQuote: !!isQuote, companyID });
  }
}
