import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { Unanswered, isChangedSince } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { JobsService } from '../projects/jobs.service';
import { ProjectCostCenter } from '../projects/project-cost-center';
import { ProjectTS } from '../projects/project-ts';
import { TimesheetProjectsAPIService } from '../projects/timesheet-projects-api.service';
import { OldPurchaseOrder, StockPurchaseOrder } from './purchase-order';

type PurchaseOrders = ProjectCostCenter['purchaseOrders'];

interface OrderRequest {
  jobNo: number;
  costCenterId: number;
  supplierID: number;
  notes: string;
  companyId: number;
  jobName: string;
}

interface NewOrder {
  purchaseOrderNo: number;
  date: string;
}

/**
 * The purchase orders that a cost centre lists, and new ones on servers before mobile API 12.0. On later servers,
 * `StockPurchaseOrdersService` makes them.
 */
@Injectable({ providedIn: 'root' })
export class PurchaseOrderService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly unanswered = new Unanswered('order requests');

  /** `listed` is how many orders the cost centre lists. It tells a new order from a second try for the same one. */
  async createPurchaseOrder(request: OrderRequest, listed: number): Promise<NewOrder> {
    const { companyId, jobNo, jobName, costCenterId, supplierID, notes } = request;
    const body = {
      JobNo: jobNo,
      JobName: jobName,
      DepartmentNo: costCenterId,
      SupplierID: supplierID,
      PrivateNotes: notes,
    };
    const send = async (apiMessageId: string, earlier: object[]) => {
      const order = await this.api.post<NewOrder>(this.getRoute(companyId, 'purchaseOrder/'), body, { apiMessageId });
      if (isChangedSince(earlier, request)) await this.sendNotes(order.purchaseOrderNo, notes, companyId);
      return order;
    };
    try {
      return await this.unanswered.send(request, send, [jobNo, costCenterId, supplierID, listed].join());
    } catch (error) {
      throw this.tell(this.translate.instant('Purchase order creation failed.'), error);
    }
  }

  async editPurchaseOrder(orderNo: number, notes: string, companyId: number): Promise<void> {
    try {
      await this.sendNotes(orderNo, notes, companyId);
    } catch (error) {
      throw this.tell(this.translate.instant('Purchase order edit failed.'), error);
    }
  }

  getPurchaseOrdersCount(purchaseOrders?: PurchaseOrders | null): number {
    return Object.values(purchaseOrders ?? {}).flat().length;
  }

  /** Adds an order to the list of the cost centre. `date` is given for orders of a server before mobile API 12.0. */
  async addToCostCenter(
    project: ProjectTS,
    costCenterId: number,
    order: StockPurchaseOrder | OldPurchaseOrder,
    date?: string,
  ): Promise<PurchaseOrders> {
    return this.change(project, costCenterId, orders => withOrder(orders, order, date));
  }

  /** Reads the orders of a cost centre from the server, because the list on this device may be outdated. */
  async readOrders(project: ProjectTS, costCenterId: number): Promise<PurchaseOrders> {
    const { companyId, tarVEXId } = project;
    try {
      const read = await this.projectsAPI.getProject(companyId, tarVEXId, false);
      const orders = read?.getCostCenterById(costCenterId)?.purchaseOrders;
      if (orders) return await this.change(project, costCenterId, () => orders);
    } catch (error) {
      this.logService.err(`The purchase orders of job ${tarVEXId} can't be read`, error);
    }
    return project.getCostCenterPurchaseOrders(costCenterId);
  }

  private async change(
    project: ProjectTS,
    costCenterId: number,
    changed: (orders: PurchaseOrders) => PurchaseOrders,
  ): Promise<PurchaseOrders> {
    const change = (job: ProjectTS) => {
      const costCenter = job.getCostCenterById(costCenterId);
      if (costCenter) costCenter.purchaseOrders = changed(costCenter.purchaseOrders);
    };
    change(project);
    try {
      await this.jobsService.changeStored({ filters: { tarVEXId: project.tarVEXId } }, change);
    } catch (error) {
      // The failure is only logged, because the next refresh brings the orders again.
      this.logService.err(`The purchase orders of job ${project.tarVEXId} could not be stored`, error);
    }
    return project.getCostCenterPurchaseOrders(costCenterId);
  }

  private sendNotes(orderNo: number, notes: string, companyId: number): Promise<unknown> {
    const body = { PurchaseOrderNo: orderNo, PrivateNotes: notes };
    return this.api.patch(this.getRoute(companyId, 'purchaseOrder/multiple/'), body);
  }

  private getRoute(companyId: number, path: string): string {
    return `companies/${companyId}/${path}?module=SE&appVersion=${UserService.appVersion}`;
  }

  private tell(text: string, error: unknown): string {
    const reason = this.errors.getReason(error);
    if (!this.errors.isExpiredSession(error))
      void this.toastService.presentToast(`${text}:${reason}`, ToastOptions.untilClosed());
    return reason;
  }
}

function withOrder(orders: PurchaseOrders, order: object, date?: string): PurchaseOrders {
  if (date === undefined) return [...Object.values(orders).flat(), order];
  const byDate = orders as Record<string, object[]>;
  return { ...byDate, [date]: [...(byDate[date] ?? []), order] };
}
