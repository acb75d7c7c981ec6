import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Schedule } from '../../../areas/time/schedule';
import { formatDate } from '../../../base/basics/dates';
import { LogService } from '../../../base/basics/log.service';
import { WindowService } from '../../../base/basics/window.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { SignatureService } from '../../../components/signature/signature.service';
import { CustomerSelectionPage } from './customer-selection.page';

/** Technician and customer sign the job card. The signatures are on the open schedule alone, until the finish sends them. */
@Component({
  selector: 'jobcard-signatures',
  templateUrl: './jobcard-signatures.component.html',
  styleUrl: './jobcard-signatures.component.scss',
  imports: [IonButton, IonCard, IonIcon, IonInput, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class JobcardSignaturesComponent implements OnInit {
  private readonly logService = inject(LogService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly signatureService = inject(SignatureService);
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) schedule!: Schedule;

  protected isAllowCollectCustomerSignature = 1;

  async ngOnInit(): Promise<void> {
    const { siteContact, customerPrimaryContact, customerName } = this.projectInfo;
    this.schedule.customerSignName = siteContact || customerPrimaryContact || customerName;
    this.schedule.technicianName = (await this.userService.getUserName()) ?? '';
    const { serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowCollectCustomerSignature = serviceGeneral.allowCollectCustomerSignature;
  }

  /** With the pad's closing the time of signing is renewed, also where the signature stays as it was. */
  protected async presentSignaturePopover(isCustomer = false): Promise<void> {
    const { schedule } = this;
    this.logService.log(`Taking the ${isCustomer ? 'customer' : 'technician'}'s signature`);
    const [signature, time] = isCustomer
      ? (['clientSignature', 'customerSignCapturedTime'] as const)
      : (['techSignature', 'techSignCapturedTime'] as const);
    schedule[signature] = await this.signatureService.sign(schedule[signature]);
    schedule[time] = formatDate(null, 'HH:mm');
  }

  protected async selectCustomer(): Promise<void> {
    const { projectInfo } = this;
    const name = await this.windowService.open<string>(CustomerSelectionPage, { projectInfo });
    if (name) this.schedule.customerSignName = name;
  }
}
