import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { SignaturePadComponent } from './signature-pad.component';

/** The window that `SignatureService` opens. */
@Component({
  selector: 'page-signature',
  templateUrl: './signature.page.html',
  styleUrl: './signature.page.scss',
  imports: [IonButton, IonContent, IonFooter, IonToolbar, PageHeaderComponent, SignaturePadComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SignaturePage {
  protected readonly modalController = inject(ModalController);
}
