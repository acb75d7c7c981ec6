import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-default-module-selection',
  template: '<app-page-header title="Tarvex Mobile" /><ion-content />',
  imports: [IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DefaultModuleSelectionPage {}
