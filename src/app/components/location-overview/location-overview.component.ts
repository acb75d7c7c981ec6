import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { tellingSiteName } from '../../areas/customers/telling-site-name';
import { ProjectTS } from '../../areas/projects/project-ts';
import { SalesProject } from '../../areas/sales/sales-project';
import { CommonService } from '../../base/server/common.service';
import { MapService } from '../app-selection-map/map.service';

/** A card with the site of a job or quote, or of one of its cost centres, and the way there. */
@Component({
  selector: 'location-overview',
  templateUrl: './location-overview.component.html',
  imports: [IonButton, IonIcon, IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LocationOverviewComponent implements OnChanges {
  private readonly commonService = inject(CommonService);
  protected readonly mapService = inject(MapService);

  @Input({ required: true }) projectInfo!: ProjectTS | SalesProject;

  /** The server's id of the cost centre whose site is shown. Without it, the site is that of the job or quote. */
  @Input() costCenterID?: number | null;

  protected siteName = '';
  protected siteAddress = '';

  async ngOnChanges(): Promise<void> {
    const { projectInfo: project, costCenterID } = this;
    if (project instanceof SalesProject) {
      this.show(project.siteDetails?.name, project.siteDetails?.addressDetails.getFullAddress());
      return;
    }
    // Older servers don't tell the site of a cost centre.
    const hasOwnSite = !!costCenterID && (await this.commonService.isMobileAPIVersionGTE('14.0'));
    const place = hasOwnSite ? project.getCostCenterById(costCenterID) : project;
    this.show(place?.siteName, place?.siteAddress);
  }

  private show(siteName?: string, siteAddress = ''): void {
    this.siteName = tellingSiteName(siteName, siteAddress);
    this.siteAddress = siteAddress;
  }
}
