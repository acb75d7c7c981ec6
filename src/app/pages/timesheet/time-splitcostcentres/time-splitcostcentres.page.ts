import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SplitBarComponent } from '../../../components/split-bar/split-bar.component';

/** The bar by itself, without anything to divide. */
@Component({
  selector: 'page-time-splitcostcentres',
  template:
    '<ion-header heading="Split time" /><ion-content class="ion-padding"><time-splitcostcentres /></ion-content>',
  imports: [IonContent, PageHeaderComponent, SplitBarComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeSplitcostcentresPage {}
