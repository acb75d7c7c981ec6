import { inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { TIME_STAMP, formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { AppLauncherService } from '../../base/device/app-launcher.service';
import { ClipboardService } from '../../base/device/clipboard.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { ProjectContact } from '../sales/project-contacts';
import { ProjectLogMessage } from './project-log-message';
import { ProjectTS } from './project-ts';

/** The job or quote in whose log a call or text message is noted. */
interface ProjectLogInfo {
  projectID: number | null;
  isQuote: boolean;
  companyID: number | null;
}

/** Lets a technician call, text or e-mail the contacts of a job or quote. */
export abstract class ContactActions {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly appLauncher = inject(AppLauncherService);
  private readonly clipboard = inject(ClipboardService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  protected readonly commonService = inject(CommonService);
  protected readonly eventService = inject(EventService);
  protected readonly logService = inject(LogService);
  protected readonly userService = inject(UserService);

  async clickPhone(name: string, number: string, info: ProjectLogInfo): Promise<void> {
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      header: name,
      subHeader: number,
      buttons: [
        { text: this.translate.instant('Call'), handler: () => void this.openPhone(name, number, info) },
        { text: this.translate.instant('Message'), handler: () => void this.openMessage(name, number, info) },
        { text: this.translate.instant('Copy number'), handler: () => void this.copyToClipBoard(number) },
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
  }

  openPhone(name: string, number: string, info: ProjectLogInfo): Promise<void> {
    this.startProjectLog(name, info, true, number);
    return this.open(`tel:${withoutBlanks(number)}`, 'openPhone()');
  }

  openMessage(name: string, number: string, info: ProjectLogInfo): Promise<void> {
    this.startProjectLog(name, info, false, number);
    return this.open(`sms:${withoutBlanks(number)}`, 'openMessage()');
  }

  openEmail(address: string): Promise<void> {
    return this.open(`mailto:${address}`, 'openEmail()');
  }

  async copyToClipBoard(text: string): Promise<void> {
    try {
      await firstValueFrom(this.clipboard.write$(text));
    } catch (error) {
      this.logService.err('copyToClipBoard() clipboard.write failed.', error);
      return;
    }
    await this.toastService.presentToast(this.translate.instant('Copied to clipboard'));
  }

  /**
   * Notes a call or text message in the log of the job or quote. Servers before mobile API 6.0 take no such notes, and
   * a project that the server doesn't know yet has no log.
   */
  async setProjectLogInfo(name: string, info: ProjectLogInfo, isCall: boolean, number: string): Promise<void> {
    if (!info.projectID || !(await this.commonService.isMobileAPIVersionGTE('6.0'))) return;
    const { projectID, isQuote, companyID } = info;
    const verb = isCall ? this.translate.instant('called') : this.translate.instant('messaged');
    const message = `${await this.userService.getUserName()} ${verb} ${name} - ${number}`;
    await this.createProjectLogMessage(projectID, isQuote, message, companyID, formatDate(null, TIME_STAMP));
  }

  async createProjectLogMessage(
    projectID: number | null,
    isQuote: boolean,
    message: string,
    companyID: number | null,
    date: string,
  ): Promise<void> {
    const employeeID = await this.userService.getEmployeeId();
    const moduleName = await this.userService.getCurrentModuleName();
    const entityObj = Object.assign(new ProjectLogMessage(), {
      projectID,
      companyID,
      isQuote,
      employeeID,
      message,
      moduleName,
      date,
    });
    this.eventService.publish('EVENT_API_CREATE_MESSAGE', [{ entityObj }]);
  }

  getContactDetails(project: ProjectTS) {
    return {
      siteContact: this.getSiteContactDetails(project),
      customerContact: this.getCustomerContactDetails(project),
      primaryContact: this.getPrimaryContactDetails(project),
      projectManagerContact: this.getProjectManagerContactDetails(project),
      salesPersonContact: this.getSalesPersonContactDetails(project),
    };
  }

  getSiteContactDetails(project: ProjectTS): ProjectContact {
    const { siteContact: name, siteMobile: mobile, sitePhone: phone, sitePrimaryContactEmail: email } = project;
    return { name, mobile, phone, email };
  }

  getCustomerContactDetails(project: ProjectTS): ProjectContact {
    const { customerName: name, customerMobile: mobile, customerPhoneNumber: phone, customerEmail: email } = project;
    return { name, mobile, phone, email };
  }

  getPrimaryContactDetails(project: ProjectTS): ProjectContact {
    const { primaryContact: name, primaryContactMobile: mobile, primaryContactPhone: phone } = project;
    return { name, mobile, phone, email: project.primaryContactEmail };
  }

  getProjectManagerContactDetails(project: ProjectTS): ProjectContact {
    const { projectManagerName: name, projectManagerMobile: mobile, projectManagerPhone: phone } = project;
    return { name, mobile, phone, email: project.projectManagerEmail };
  }

  getSalesPersonContactDetails(project: ProjectTS): ProjectContact {
    const { salesPersonName: name, salesPersonMobile: mobile, salesPersonPhone: phone } = project;
    return { name, mobile, phone, email: project.salesPersonEmail };
  }

  /** Notes the call or text message in the background, so that the phone opens at once. */
  private startProjectLog(...log: Parameters<ContactActions['setProjectLogInfo']>): void {
    this.setProjectLogInfo(...log).catch(error => this.logService.err('setProjectLogInfo() failed.', error));
  }

  private async open(url: string, location: string): Promise<void> {
    const isOpen = await firstValueFrom(this.appLauncher.openUrl$(url)).catch(error => {
      this.logService.err(`${location} appLauncher.openUrl failed.`, error);
      return false;
    });
    if (!isOpen) await this.toastService.presentToast('Cant find app, check it is installed');
  }
}

export const withoutBlanks = (number: string) => number.replace(/\s/g, '');
