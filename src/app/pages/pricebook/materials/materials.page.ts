import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-materials',
  template: '<app-page-header title="Material/Labour" /><ion-content />',
  imports: [IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsPage {}
