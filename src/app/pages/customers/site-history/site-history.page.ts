import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SiteHistory, SiteHistoryService } from '../../../areas/customers/site-history.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { ProjectContact } from '../../../areas/sales/project-contacts';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { ContactButtonsComponent } from '../../../components/contact-buttons/contact-buttons.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

interface Visit extends SiteHistory {
  /** The notes on the completed work, and those of the technician if he wrote any. */
  notes: { title: string; text: string | null }[];
  technician: ProjectContact;
}

/** What was done before at the site of a job, and by whom. */
@Component({
  selector: 'site-history',
  templateUrl: './site-history.page.html',
  styles: 'p:has(span) { display: flex; justify-content: space-between }',
  imports: [
    ContactButtonsComponent,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SiteHistoryPage implements OnInit {
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly networkService = inject(NetworkService);
  private readonly siteHistoryService = inject(SiteHistoryService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly projectInfo = inject(NavParamsService).get<ProjectTS>('projectInfo');

  protected siteHistories: Visit[] = [];
  protected isEmpty = false;
  protected isLoading = false;
  private pageNo = 1;

  ngOnInit(): Promise<void> {
    return this.getMoreHistory();
  }

  protected async getMoreHistory(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    if (this.isLoading) return;
    this.isLoading = true;
    await this.loadingService.present({ content: this.translate.instant('Loading site history...') });
    try {
      const { companyId, siteId } = this.projectInfo;
      const found = await this.siteHistoryService.getSiteHistory(this.pageNo, companyId ?? 0, Number(siteId));
      this.siteHistories.push(...found.map(toVisit));
      this.isEmpty = !this.siteHistories.length;
      if (found.length) this.pageNo++;
      else void this.toastService.presentToast(this.translate.instant('No more site history.'));
    } catch (error) {
      this.errors.tell(error);
    } finally {
      this.isLoading = false;
      await this.loadingService.dismiss();
    }
  }

  protected async openNote(title: string, notes: string | null): Promise<void> {
    await this.workNotesService.open({ title, notes, isReadOnly: true });
  }
}

function toVisit(visit: SiteHistory): Visit {
  const { workCompletedNotes, technicianNotes, employee: name, employeePhone: phone, employeeMobile: mobile } = visit;
  const notes = [{ title: translatable('Work Completed Notes'), text: workCompletedNotes }];
  if (technicianNotes != null) notes.push({ title: translatable('Technician Notes'), text: technicianNotes });
  return { ...visit, notes, technician: { name, phone, mobile, email: '' } };
}
