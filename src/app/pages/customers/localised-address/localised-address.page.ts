import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LocalisedAddressComponent } from '../../../components/localised-address/localised-address.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-localised-address',
  template: '<ion-header heading="Address" /><ion-content><localised-address class="column" /></ion-content>',
  imports: [IonContent, LocalisedAddressComponent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LocalisedAddressPage {}
