import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { OfferedScript } from '../../areas/notes/scripts.service';

/** The list that `ScriptSelectionService` opens beside a text area. */
@Component({
  selector: 'page-scriptselection',
  templateUrl: './script-selection.component.html',
  imports: [IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScriptSelectionComponent {
  @Input() scripts: OfferedScript[] = [];

  protected readonly popoverController = inject(PopoverController);
}
