import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-billing',
  template: '<app-page-header title="Billing" /><ion-content />',
  imports: [IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BillingPage {}
