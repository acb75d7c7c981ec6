import { Injectable, inject } from '@angular/core';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectsService } from '../../areas/sales/project.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { CommonService } from '../../base/server/common.service';

@Injectable({ providedIn: 'root' })
export class ContactInfoService {
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly commonService = inject(CommonService);
  private readonly popoverController = inject(PopoverController);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);

  /** Shows the contacts of a job or quote beside the button that was tapped. */
  async open(event: Event, projectInfo: ProjectTS | SalesProject): Promise<void> {
    const contacts =
      projectInfo instanceof SalesProject
        ? this.projectsService.getContactDetails(projectInfo)
        : this.agendaTSService.getContactDetails(projectInfo);
    const { ContactInfoComponent } = await import('./contact-info.component');
    const popover = await this.popoverController.create({
      component: ContactInfoComponent,
      componentProps: { contacts, projectInfo },
      event,
      cssClass: 'agendaInfoPanel',
      htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('Contacts') },
    });
    this.commonService.disableHardwareBackButton();
    void popover.onDidDismiss().then(() => this.commonService.enableHardwareBackButton());
    await popover.present();
  }
}
