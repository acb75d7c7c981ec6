import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonCardHeader } from '@ionic/angular/ion-card-header';
import { IonCardTitle } from '@ionic/angular/ion-card-title';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Subject, merge, switchMap, timer } from 'rxjs';
import { AssetNamesService } from '../../areas/assets/asset-names.service';
import { InvoicePayment } from '../../areas/billing/invoice-payment';
import { WorkerNamesService } from '../../areas/company/worker-names.service';
import { NumbersService } from '../../areas/prices/numbers.service';
import { JobMaterialsService } from '../../areas/stock/job-materials.service';
import { Task } from '../../areas/tasks/task';
import { TasksAPIService } from '../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, Schedule } from '../../areas/time/schedule';
import { ScheduleMessagesService } from '../../areas/time/schedule-messages.service';
import { AlertService } from '../../base/basics/alert.service';
import { formatDate } from '../../base/basics/dates';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ErrorCode } from '../../base/server/api-message-error.service';
import { ServerRecord } from '../../base/store/server-record';
import { LoadFailureComponent } from '../load-failure/load-failure.component';
import { DataError, groupErrors } from './data-error';

/** Something that could not be uploaded, as the technician sees it. */
interface Problem {
  id: string;
  heading: string;
  lines: string[];
  reason: string;
  date: string;
  /** Whether the app tries again by itself. */
  isRetried: boolean;
  canDiscard: boolean;
  retry: () => Promise<unknown>;
  discard: () => Promise<unknown>;
  /** The text of the question before the upload is discarded. It says what becomes of the information. */
  loss: string;
}

const ALL_IS_LOST = translatable('All linked information that failed to upload will be discarded');

const TOO_OLD = translatable('Not sent for more than a week. Tap "Retry" if it is still right.');

/** The window "Data errors": what could not be uploaded, to be sent again or discarded. */
@Component({
  selector: 'page-sync-error',
  templateUrl: './sync-error.page.html',
  styleUrl: './sync-error.page.scss',
  imports: [
    IonButton,
    IonButtons,
    IonCard,
    IonCardContent,
    IonCardHeader,
    IonCardTitle,
    IonContent,
    IonHeader,
    IonIcon,
    IonSpinner,
    IonTitle,
    IonToolbar,
    LoadFailureComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SyncErrorPage {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly assetNames = inject(AssetNamesService);
  private readonly jobMaterials = inject(JobMaterialsService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly scheduleMessages = inject(ScheduleMessagesService);
  private readonly sender = inject(TimeSheetAPIMessageService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly translate = inject(TranslateService);
  private readonly workerNames = inject(WorkerNamesService);
  protected readonly modalController = inject(ModalController);

  /** How many milliseconds pass until the errors are read again. */
  private readonly delay = 10000;
  protected readonly reload$ = new Subject<void>();

  /** What could not be uploaded. Undefined until it has been read, and null as long as it can't be read. */
  protected problems?: Problem[] | null;

  constructor() {
    void this.loadingService.present();
    merge(timer(0, this.delay), this.reload$)
      .pipe(
        switchMap(() => this.getDataErrors()),
        takeUntilDestroyed(),
      )
      .subscribe(problems => {
        if (this.problems === undefined) void this.loadingService.dismiss();
        this.problems = problems;
      });
  }

  /** Reads what could not be uploaded. If that fails, the page keeps what it read last. */
  private async getDataErrors(): Promise<Problem[] | null> {
    try {
      const errors = groupErrors(await this.apiMessageDbService.getFailedMessages());
      const tasks = await this.tasksDBService.getTasksError();
      return [
        ...(await Promise.all(errors.map(error => this.showError(error)))),
        ...tasks.map(task => this.showTask(task)),
      ];
    } catch (error) {
      this.logService.err('getDataErrors()', error);
      return this.problems ?? null;
    }
  }

  private async showError({ message, associatedErrors }: DataError): Promise<Problem> {
    const { id, errMsg, errorCode, timestamp, backgroundSyncStatusTS } = message;
    const all = [message, ...associatedErrors];
    const canRelease = this.scheduleMessages.canRelease(message);
    const getLines = (one: ApiMessage) =>
      this.getLines(one).catch(error => {
        this.logService.err(`What the message ${one.id} says can't be read`, error);
        return [];
      });
    return {
      id,
      heading: this.getHeading(message),
      lines: (await Promise.all(all.map(getLines))).flat(),
      reason: errMsg || (backgroundSyncStatusTS === 'archive' ? this.translate.instant(TOO_OLD) : ''),
      date: formatDate(timestamp, DATE_TIME),
      isRetried: backgroundSyncStatusTS === 'failed',
      canDiscard: errorCode !== ErrorCode.projectLocked,
      retry: async () => {
        await this.apiMessageDbService.retryFailedMessages(all.map(({ id }) => id));
        void this.sender.setIsMessageAvailable(true);
      },
      discard: async () => {
        const released = canRelease ? await this.scheduleMessages.release(message) : [];
        for (const one of [...all, ...released]) await this.sender.discard(one);
      },
      loss: canRelease
        ? translatable(
            'The recorded time stays on your schedule, where you choose anew what it was for. All other linked information will be discarded.',
          )
        : ALL_IS_LOST,
    };
  }

  /** The heading of an error: whose work it is, which file, or what kind of change. */
  private getHeading({ entity, entityType, body, projectId, messageType }: ApiMessage): string {
    const record = entity?.entityObj as Schedule & InvoicePayment;
    const { ScheduleType, ProjectID, FileName, ClockOffTime } = body as ServerRecord;
    if (record.projectInfo) {
      const { customerName } = record.projectInfo;
      if (record.scheduleType === SCHEDULE_ACTIVITY) return customerName;
      const kind = ScheduleType === SCHEDULE_JOB_TYPE ? 'Job' : 'Quote';
      return `${customerName} (${kind} #${ProjectID}-${record.associatedId})`;
    }
    if (FileName) return FileName;
    if (entityType === 'clock-on-off') return this.translate.instant(ClockOffTime ? 'Clock off' : 'Clock on');
    const kind = KINDS[entityType];
    const number = projectId || record.jobId;
    return kind ? this.translate.instant(kind) + (number ? ` (${messageType ?? 'Job'} #${number})` : '') : '';
  }

  private async getLines(message: ApiMessage): Promise<string[]> {
    const { body, entity, entityType } = message;
    if (entityType === 'schedule') {
      // Time for a colleague who worked along has a message of its own, which must name him.
      const { duplicateEmployeeID: id } = entity!.entityObj as Schedule;
      return [...(id ? [await this.workerNames.getName(id)] : []), ...this.showTimes(body as ServerRecord)];
    }
    if (entityType === 'stock-material') return this.jobMaterials.describe(message);
    if (KINDS[entityType] === KINDS['asset']) return this.assetNames.describe(message);
    return entityType === 'payment' ? [this.showPayment(entity!.entityObj as InvoicePayment)] : [];
  }

  /** The payment with its finance charge, as it was shown when it was taken. */
  private showPayment({ amount, financeCharge, invoiceNumber, companyId }: InvoicePayment): string {
    const total = this.numbersService.formatCurrency((amount ?? 0) + (financeCharge ?? 0), { companyId });
    return `${this.translate.instant('Invoice')} #${invoiceNumber}: ${total}`;
  }

  private showTimes({ Blocks }: ServerRecord): string[] {
    const time = (text: string) => (text ? formatDate(text, TIME) : '');
    return Blocks.map(({ StartTime, EndTime }: ServerRecord) => {
      const start = `${this.translate.instant('Start')} ${time(StartTime)}`;
      const stop = `${this.translate.instant('Stop')} ${time(EndTime)}`;
      return `${this.translate.instant('Time entry')}: ${start} - ${stop}`;
    });
  }

  private showTask({ id, tarVEXId, subject, errorMessage, lastModifiedDate }: Task): Problem {
    return {
      id,
      heading: 'Task',
      lines: [`Task ID: ${id}`, `TarVEX ID: ${tarVEXId ?? ''}`, `Task title: ${subject}`],
      reason: errorMessage,
      date: lastModifiedDate ? formatDate(lastModifiedDate, DATE_TIME) : '',
      isRetried: false,
      canDiscard: true,
      retry: () => this.tasksAPIService.retry(id),
      discard: () => this.tasksDBService.deleteById(id),
      loss: ALL_IS_LOST,
    };
  }

  protected retry({ retry }: Problem): Promise<void> {
    return this.change(retry);
  }

  protected confirmDiscard({ discard, loss }: Problem): Promise<void> {
    return this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Discard upload?'),
      message: this.translate.instant(loss),
      proceedText: this.translate.instant('Discard'),
      proceedHandler: () => this.change(discard),
    });
  }

  private async change(action: () => Promise<unknown>): Promise<void> {
    try {
      await action();
      await this.sender.checkFailedMessages();
    } catch (error) {
      this.logService.err('The upload could not be changed.', error);
    }
    this.reload$.next();
  }
}

const TIME = 'h:mm a';
const DATE_TIME = `DD/MM/YYYY ${TIME}`;

/** The headings of messages that name neither a customer nor a file. */
const KINDS: Record<string, string | undefined> = translatable({
  asset: 'Assets',
  assets: 'Assets',
  'assets-test': 'Assets',
  'costcenter-asset': 'Assets',
  audits: 'Audits',
  'mobile-status-log': 'Mobile status',
  payment: 'Payment',
  'project-logs': 'Notes',
  'service-project': 'Notes',
  site: 'Notes',
});
