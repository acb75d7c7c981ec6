import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../areas/projects/project-ts';
import { SalesProject } from '../../areas/sales/sales-project';
import { LoadingService } from '../../base/basics/loading.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import type { AllContacts } from './all-contacts.component';

@Injectable({ providedIn: 'root' })
export class AllContactsService {
  private readonly apiService = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly modalController = inject(ModalController);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** Shows everybody whom the office knows at the customer and the site. True once they show. */
  async downloadAllContacts(project: ProjectTS | SalesProject): Promise<boolean> {
    if (!project.tarVEXId) {
      await this.toastService.presentToast('Submit project to access all contacts');
      return false;
    }
    if (!(await this.networkService.ensureOnline())) return false;
    await this.loadingService.present({ content: this.translate.instant('Loading all contacts') });
    const answer = await this.getContacts(project)
      .finally(() => this.loadingService.dismiss())
      .catch(error => {
        this.errors.tell(error);
        throw error;
      });
    if (!answer?.Contacts) return false;
    const { AllContactsComponent } = await import('./all-contacts.component');
    const window = await this.modalController.create({
      component: AllContactsComponent,
      componentProps: { contacts: answer.Contacts, project },
    });
    await window.present();
    return true;
  }

  private async getContacts({ companyId, tarVEXId, isQuote }: ProjectTS | SalesProject) {
    const module = await this.userService.getCurrentModuleName();
    const query = `projectID=${tarVEXId}&isQuote=${!!isQuote}&isAllContacts=true&module=${module}`;
    return this.apiService.get<{ Contacts?: AllContacts } | null>(`companies/${companyId}/projectContacts/?${query}`);
  }
}
