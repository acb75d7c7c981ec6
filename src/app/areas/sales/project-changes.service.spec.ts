import { TestBed } from '@angular/core/testing';
import { ServerRecord } from '../../../../dev/tenant/records';
import { Tenant } from '../../../../dev/tenant/tenant';
import { Field } from '../../../testing/field';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { fromServer } from '../../base/store/from-server';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { ProjectSenderService } from './project-sender.service';
import { ProjectsService } from './project.service';
import { SalesProjectAPIService } from './sales-project-api.service';
import { SalesProject } from './sales-project';

const QUOTE = 2001;

let field: Field;
let quote: SalesProject;

beforeEach(async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  field = new Field();
  field.start();
  await field.logIn();
  quote = await TestBed.inject(SalesProjectAPIService).getProject(
    Object.assign(new SalesProject(), { isQuote: true }),
    QUOTE,
  );
  quote.isQuote = true;
  await TestBed.inject(ProjectsService).store(quote);
});
