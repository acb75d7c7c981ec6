import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { Schedule } from '../time/schedule';
import { projectOf } from '../time/schedule-message';
import { roundQuantity } from './material-lines';

class StockMaterialEntity extends entityOf('stock-material', Schedule) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.id = (configuration.entityObj as Schedule).getKey();
    this.otherData = configuration.otherData ?? null;
    this.companyId = this.otherData?.companyId ?? 0;
  }

  override getProject(): ProjectOfMessage | undefined {
    const schedule = this.getRecord();
    return schedule && projectOf(schedule);
  }

  override getURL(): string {
    return `/updateJobCard/?module=SE&appVersion=${UserService.appVersion}`;
  }
}

/** What was done on a schedule besides the time: materials, notes and signatures. */
export class StockMaterialPostMessage extends PostMessage(StockMaterialEntity) {
  override bodyOf(schedule: Schedule): object {
    const { emails = [], isInvoicing, isStopWorkAndFinish = false } = this.entity.otherData ?? {};
    return {
      ProjectID: schedule.projectId,
      JobCardDepID: schedule.associatedId,
      JobCardDate: schedule.date,
      ScheduleType: schedule.scheduleType,
      IsSubmitMaterials: true,
      isInvoicing: isInvoicing ? 1 : 0,
      Materials: schedule.materialUsed.map(({ tarVEXId, storageDeviceId, usedQty, enterpriseQty }) => ({
        ItemID: tarVEXId || 0,
        StorageID: storageDeviceId ?? 0,
        Used: roundQuantity(usedQty - enterpriseQty) || 0,
      })),
      WorkNotes: schedule.workOrderNotes,
      TechnicianNotes: schedule.technicianNotes,
      ToEmails: emails,
      IsStopWorkAndFinish: isStopWorkAndFinish,
      ClientSignature: signature(
        schedule,
        schedule.clientSignature,
        schedule.customerSignCapturedTime,
        schedule.customerSignName,
      ),
      TechnicianSignature: signature(
        schedule,
        schedule.techSignature,
        schedule.techSignCapturedTime,
        schedule.technicianName,
      ),
    };
  }

  /** Replaces no other message: the server adds `Used` to what it has, so that each message must arrive. */
  override replaces(_waiting: ApiMessage): boolean {
    return false;
  }
}

const signature = ({ date }: Schedule, image?: string | null, Time?: string, LocationContact?: string) =>
  image ? { Time, Date: date, LocationContact, Base64: image.replace(/^data:image\/.*?;base64,/, '') } : null;
