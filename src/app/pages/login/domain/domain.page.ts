/*
 * Wraps the domain input in a page with a header, and supplies the login details and the form that
 * it needs.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { LoginService } from '../../../shell/session/login.service';
import { createDomainForm } from '../domain-input/domain-form';
import { DomainInputComponent } from '../domain-input/domain-input.component';

/** The domain input as a page of its own. */
@Component({
  selector: 'page-domain',
  template: `
    <ion-header heading="Domain" />
    <ion-content>
      <domain-input class="column" returnTo="LoginPage" [loginDetails]="loginDetails" [domainForm]="domainForm" />
    </ion-content>
  `,
  imports: [DomainInputComponent, IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DomainPage {
  /**
   * Has to be declared before `domainForm`, whose initialiser reads it. The value is taken once,
   * so a later change of `navParams` doesn't reach this page.
   */
  readonly loginDetails = inject(LoginService).navParams.loginDetails!;
  readonly domainForm = createDomainForm(this.loginDetails.login.buildIdentifier);
}
