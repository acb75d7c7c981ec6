import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { Unanswered, isChangedSince } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';

const UPDATING = translatable('Updating data...');

/** The server's answer. Without one, the technician has been told. */
type Answer = Promise<ServerRecord | undefined>;

/** Changes sections and cost centres on the server at once. Their page reads the project again. */
@Injectable({ providedIn: 'root' })
export class ProjectApiService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly sections = new Unanswered('sections');
  private readonly costCentres = new Unanswered('cost centres');

  /** For `thing` see `Unanswered`. A section that an earlier try has created keeps its first name. */
  addSection(
    companyId: number,
    quoteId: number,
    module: string,
    body: { SectionName: string; Description: string },
    thing: string,
  ): Answer {
    const path = `companies/${companyId}/quotes/${quoteId}/sections/`;
    const add = (route: string) =>
      this.sections.send(
        body,
        async (apiMessageId, earlier) => {
          const added = await this.api.post<ServerRecord | null>(route, body, { apiMessageId });
          if (added && earlier.length && added['SectionName'] !== body.SectionName)
            void this.toastService.presentToast(
              `${this.translate.instant('Already created:')} ${added['SectionName']}`,
              ToastOptions.untilClosed(),
            );
          return added;
        },
        thing,
      );
    return this.send('addSection', path, module, add);
  }

  /**
   * For `thing` see `Unanswered`. With `isOlder`, the cost centre may be as an earlier try described it, and in the
   * section of that try.
   */
  addCostCenter(
    companyId: number,
    quoteId: number,
    sectionId: number,
    module: string,
    body: object,
    thing: string,
  ): Answer {
    const path = `companies/${companyId}/quotes/${quoteId}/sections/${sectionId}/costCenters/`;
    const add = (route: string) =>
      this.costCentres.send(
        { route, body },
        async (apiMessageId, earlier) => {
          const added = await this.api.post<ServerRecord>(route, body, { apiMessageId });
          return { ...added, isOlder: isChangedSince(earlier, { route, body }) };
        },
        thing,
      );
    return this.send('addCostCenter', path, module, add, UPDATING);
  }

  updateCostCenter(
    companyId: number,
    projectId: number,
    sectionId: number,
    costCenterId: number,
    module: string,
    body: object,
    isQuote: boolean,
  ): Answer {
    const project = `${isQuote ? 'quotes' : 'jobs'}/${projectId}`;
    const path = `companies/${companyId}/${project}/sections/${sectionId}/costCenters/${costCenterId}`;
    return this.send('updateCostCenter', path, module, route => this.api.patch(route, body), UPDATING);
  }

  deleteCostCenter(
    companyId: number,
    quoteId: number,
    sectionId: number,
    costCenterId: number,
    module: string,
  ): Answer {
    const path = `companies/${companyId}/quotes/${quoteId}/sections/${sectionId}/costCenters/${costCenterId}`;
    return this.send('deleteCostCenter', path, module, route => this.api.delete(route));
  }

  /** `content` is what the busy indicator says. */
  private async send(
    name: string,
    path: string,
    module: string,
    request: (route: string) => Promise<ServerRecord | null>,
    content?: string,
  ): Answer {
    if (!(await this.networkService.ensureOnline())) return undefined;
    if (content) await this.loadingService.present({ content: this.translate.instant(content) });
    try {
      const appVersion = (await this.userService.get())?.appVersion ?? '';
      return (await request(`${path}?module=${module}&appVersion=${appVersion}`)) ?? {};
    } catch (error) {
      this.logService.err(`Function ${name}() in project-api.service failed : error: `, error);
      this.errors.tell(error);
      return undefined;
    } finally {
      if (content) await this.loadingService.dismiss();
    }
  }
}
