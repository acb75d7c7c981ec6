import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { Customer } from '../../../areas/customers/customer';
import { NewSitesService } from '../../../areas/customers/new-sites.service';
import { Site } from '../../../areas/customers/site';
import { SitesService } from '../../../areas/customers/sites.service';
import { Zone } from '../../../areas/customers/zone';
import { ZonesService } from '../../../areas/customers/zones.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { UserService } from '../../../base/server/user.service';
import { NewSitePage } from './new-site.page';

it('a site that the server has refused is corrected everywhere, and still belongs to its customer', async () => {
  const navigateBack = vi.fn();
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: NavController, useValue: { navigateBack } }],
  });
  const zone = Object.assign(new Zone(), { name: 'North', tarVEXId: 3 });
  await TestBed.inject(ZonesService).store(zone);
  const customer = Object.assign(new Customer(), { givenName: 'Ann', tarVEXId: 501 });
  const site = Object.assign(new Site(), { name: 'Home?', zoneId: zone.id, clientIds: [501] });
  site.addressDetails.address = '8 Jacaranda Street';
  await TestBed.inject(NewSitesService).create(site, zone);
  const projectsService = TestBed.inject(ProjectsService);
  await projectsService.store(Object.assign(new SalesProject(), { siteDetails: site, draft: true }));

  projectsService.navParams = { dataForProject: { source: '/job-quote', companyId: 0, customer, site } };
  const fixture = TestBed.createComponent(NewSitePage);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  fixture.componentInstance['newSiteFormGroup'].patchValue({ siteName: 'Home' });
  await fixture.componentInstance['onCreateSite']();

  expect(navigateBack).toHaveBeenCalledWith('/job-quote');
  const corrected = { name: 'Home', clientIds: [501], addressDetails: { address: '8 Jacaranda Street' } };
  expect(await TestBed.inject(SitesService).get()).toMatchObject([corrected]);
  expect(await projectsService.get()).toMatchObject([{ siteDetails: corrected }]);
  const messages = await TestBed.inject(ApiMessageDbService).get();
  expect(messages.map(({ body }) => body)).toMatchObject([{ Name: 'Home', Zone: 3 }]);
});
