/*
 * Checks where `chooseSite` leads when a customer's site is stored on the device but not marked as
 * available on the server. Navigation is replaced by a spy, while the sites come from a real local
 * store.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../testing/local-store';
import { Customer } from '../../areas/customers/customer';
import { Site } from '../../areas/customers/site';
import { SitesService } from '../../areas/customers/sites.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { CustomerAndSiteComponent } from './customer-and-site.component';

it('a site that only this device has is offered, instead of the page for a new one', async () => {
  const navigateForward = vi.fn();
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: NavController, useValue: { navigateForward } }],
  });
  // Although `newAPI` is set below, this flag sends `chooseSite` past the server's list to the
  // device. The stored site belongs to the customer because its `clientIds` hold the same 501.
  const customer = Object.assign(new Customer(), { tarVEXId: 501, isSiteAvailable: false });
  await TestBed.inject(SitesService).store(Object.assign(new Site(), { name: 'Home', clientIds: [501] }));
  const fixture = TestBed.createComponent(CustomerAndSiteComponent);
  fixture.componentRef.setInput('beginning', { companyId: 0, customer });
  fixture.componentRef.setInput('opener', { source: '/project' });
  fixture.componentRef.setInput('newAPI', true);
  // The brackets reach a protected method, called here without rendering the template.
  await fixture.componentInstance['chooseSite']();
  expect(navigateForward).toHaveBeenCalledWith('/sites');
  expect(TestBed.inject(ProjectsService).navParams.customerSites).toMatchObject([{ name: 'Home' }]);
});
