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
import { formatDate, readDate } from '../../../base/basics/dates';
import { LogService } from '../../../base/basics/log.service';
import { WindowService } from '../../../base/basics/window.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { SignatureService } from '../../../components/signature/signature.service';
import { CustomerSelectionPage } from './customer-selection.page';

/** What is signed for, and until when a recording that goes on counts. */
export interface SignedWork {
  work: string;
  until?: string;
}

/** What a recording may add to what was signed, in minutes. */
const MOST_ADDED = 15;

type SignOff = Pick<
  Schedule,
  | 'clientSignature'
  | 'customerSignCapturedTime'
  | 'customerSignName'
  | 'techSignature'
  | 'techSignCapturedTime'
  | 'technicianName'
>;

export const unsavedSignOffOf = (schedule: Schedule): string => `sign-off ${schedule.getKey()}`;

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
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) schedule!: Schedule;
  @Input({ required: true }) signed!: SignedWork;

  protected isAllowCollectCustomerSignature = 1;

  async ngOnInit(): Promise<void> {
    const { siteContact, customerPrimaryContact, customerName } = this.projectInfo;
    this.schedule.customerSignName = siteContact || customerPrimaryContact || customerName;
    this.schedule.technicianName = (await this.userService.getUserName()) ?? '';
    Object.assign(this.schedule, await this.findSignOff());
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
    const drawing = await this.signatureService.sign(schedule[signature]);
    this.change({ [signature]: drawing, [time]: formatDate(null, 'HH:mm') });
  }

  protected async selectCustomer(): Promise<void> {
    const { projectInfo } = this;
    const name = await this.windowService.open<string>(CustomerSelectionPage, { projectInfo });
    if (name) this.change({ customerSignName: name });
  }

  protected change(changes: Partial<SignOff>): void {
    const { schedule, signed } = this;
    Object.assign(schedule, changes);
    const { clientSignature, customerSignCapturedTime, customerSignName } = schedule;
    const { techSignature, techSignCapturedTime, technicianName } = schedule;
    const signOff: SignOff = {
      clientSignature,
      customerSignCapturedTime,
      customerSignName,
      techSignature,
      techSignCapturedTime,
      technicianName,
    };
    void this.unsavedInput.keep(unsavedSignOffOf(schedule), { signed, signOff });
  }

  /** From before the end of the app, if it was for the same work. */
  private async findSignOff(): Promise<SignOff | undefined> {
    const kept = await this.unsavedInput.find<{ signed: SignedWork; signOff: SignOff }>(
      unsavedSignOffOf(this.schedule),
    );
    const { work, until } = this.signed;
    if (kept?.signed.work !== work) return undefined;
    const added = until ? readDate(until).diff(readDate(kept.signed.until), 'minute') : 0;
    return added <= MOST_ADDED ? kept.signOff : undefined;
  }
}
