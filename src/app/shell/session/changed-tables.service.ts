import { Injectable, inject } from '@angular/core';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { AssetTypeDBService } from '../../areas/assets/asset-type-db.service';
import { CostCenterAssetsDBService } from '../../areas/assets/costcenter-assets-db.service';
import { AuditSubCategoryNodeService } from '../../areas/audits/audit-sub-category-node.service';
import { AuditsTreeService } from '../../areas/audits/audits-tree.service';
import { SetupCostCentersService } from '../../areas/company/setup-cost-centers.service';
import { CustomersService } from '../../areas/customers/customers.service';
import { SitesService } from '../../areas/customers/sites.service';
import { AttachmentDBService } from '../../areas/files/attachment-db.service';
import { EmailFormsService } from '../../areas/notes/email-forms.service';
import { LabourRatesService } from '../../areas/prices/labour-rates.service';
import { PrebuildGroupService } from '../../areas/prices/prebuild-group.service';
import { PrebuildItemService } from '../../areas/prices/prebuild-item.service';
import { PricingTiersService } from '../../areas/prices/pricing-tiers.service';
import { TaxCodeService } from '../../areas/prices/tax-code.service';
import { JobsService } from '../../areas/projects/jobs.service';
import { QuotesService } from '../../areas/projects/quotes.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { SchedulesDbService } from '../../areas/time/schedules-db.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TableService } from '../../base/store/table.service';

/** The tables whose rows are stored differently than in older versions, by the last app version that changed them. */
@Injectable({ providedIn: 'root' })
export class ChangedTablesService {
  readonly byVersion: Record<string, TableService<object>[]> = {
    '9.9.8': [inject(EmailFormsService)],
    '9.10.16': [inject(TasksDBService), inject(AuditsTreeService)],
    '10.1.21': [inject(AssetTypeDBService)],
    '10.10.0': [
      inject(LabourRatesService),
      inject(PricingTiersService),
      inject(TaxCodeService),
      inject(SetupCostCentersService),
      inject(PrebuildGroupService),
      inject(PrebuildItemService),
      inject(ProjectsService),
      inject(ApiMessageDbService),
      inject(SchedulesDbService),
      inject(JobsService),
      inject(QuotesService),
      inject(AssetDBService),
      inject(CostCenterAssetsDBService),
      inject(AuditSubCategoryNodeService),
    ],
    '11.0.0': [inject(CustomersService), inject(SitesService), inject(AttachmentDBService)],
  };
}
