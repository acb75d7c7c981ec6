import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AllContacts, AllContactsComponent } from '../../components/app-all-contacts/all-contacts.component';
import { NetworkService } from '../device/network.service';
import { ProjectTS } from '../projects/project-ts';
import { SalesProject } from '../sales/sales-project';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { APIService } from '../server/api.service';
import { UserService } from '../server/user.service';
import { failureText } from '../shell/failure-text';
import { LoadingService } from '../shell/loading.service';
import { ToastService } from '../shell/toast.service';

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
    if (!(await firstValueFrom(this.networkService.isOnline$))) {
      await this.networkService.showOfflineToast();
      return false;
    }
    await this.loadingService.present({ content: this.translate.instant('Loading all contacts') });
    const answer = await this.getContacts(project)
      .finally(() => this.loadingService.dismiss())
      .catch(error => {
        if (!this.errors.isExpiredSession(error)) void this.toastService.presentToast(failureText(error));
        throw error;
      });
    if (!answer?.Contacts) return false;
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
