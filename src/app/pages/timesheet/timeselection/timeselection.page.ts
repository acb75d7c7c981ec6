import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { TimeSelectionComponent } from '../../../components/time-entry/time-selection.component';

@Component({
  selector: 'page-timeselection',
  template: '<ion-header heading="Time" /><ion-content><timeselection /></ion-content>',
  imports: [IonContent, PageHeaderComponent, TimeSelectionComponent],
  providers: [TimeSelectionUtils],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeselectionPage {}
