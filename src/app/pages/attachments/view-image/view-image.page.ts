import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-view-image',
  template: '<app-page-header title="Image" /><ion-content />',
  imports: [IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ViewImagePage {}
