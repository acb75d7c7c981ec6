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

/** The work that is signed for, as text, and the end of the time that is still being recorded. */
export interface SignedWork {
  work: string;
  until?: string;
}

/** By how many minutes the running recording may grow before a kept signature no longer holds. */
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

/**
 * The technician and the customer sign the job card. Until the finish sends the signatures, they are on the open
 * schedule and are kept for a restart.
 */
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

  /** Opens the pad. When it closes, the time of signing is renewed, even if the signature is the same as before. */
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

  /** The signatures that were kept before the app ended, if they are for the same work. */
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
