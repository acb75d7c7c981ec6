import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';

/** An earlier visit to a site. Fields that the server leaves out are missing here, too. */
export interface SiteHistory {
  department: string;
  /** Text with markup, or null if there are no notes. The same goes for `technicianNotes`. */
  workCompletedNotes: string | null;
  technicianNotes?: string | null;
  jobId: number;
  jobName: string;
  employee: string;
  scheduleDate: string;
  employeePhone: string;
  employeeMobile: string;
  customerEmail: string;
  customerMobile: string;
  customerName: string;
  customerPhone: string;
}

@Injectable({ providedIn: 'root' })
export class SiteHistoryService {
  private readonly api = inject(APIService);
  private readonly userService = inject(UserService);

  /** Gives a page of earlier visits. Pages count from 1. */
  async getSiteHistory(page: number, companyId: number, siteId: number): Promise<SiteHistory[]> {
    const module = await this.userService.getCurrentModuleName();
    const route = `companies/${companyId}/siteWorkNotesHistory/?siteId=${siteId}&loadPage=${page}&module=${module}`;
    return ((await this.api.get<ServerRecord[] | null>(route)) ?? []).map(convertToSiteHistory);
  }
}

const convertToSiteHistory = (record: ServerRecord): SiteHistory => ({
  department: record['Department'],
  workCompletedNotes: record['WorkCompletedNotes'],
  technicianNotes: record['TechnicianNotes'],
  jobId: record['JobID'],
  jobName: record['JobName'],
  employee: record['Employee'],
  scheduleDate: record['ScheduleDate'],
  employeePhone: record['EmployeePhone'],
  employeeMobile: record['EmployeeMobile'],
  customerEmail: record['CustomerEmail'],
  customerMobile: record['CustomerMobile'],
  customerName: record['CustomerName'],
  customerPhone: record['CustomerPhone'],
});
