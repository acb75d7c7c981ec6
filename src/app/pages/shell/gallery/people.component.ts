/*
 * Shows the widgets for customers, sites, assets and tasks with three sample jobs: a complete one,
 * one with hardly any data and one with very long texts. The jobs go through fromServer, so the
 * samples use the server's field names and the widgets meet real Job objects. Nothing is loaded or
 * saved by this class itself.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Job } from '../../../areas/projects/job';
import { fromServer } from '../../../base/store/from-server';
import { AssetsSummaryNewComponent } from '../../../components/assets-summary/assets-summary-new.component';
import { CostCenterOverviewComponent } from '../../../components/cost-center-overview/cost-center-overview.component';
import { CustomerAndSiteComponent } from '../../../components/customer-and-site/customer-and-site.component';
import { CustomerOverviewComponent } from '../../../components/customer-overview/customer-overview.component';
import { LocationOverviewComponent } from '../../../components/location-overview/location-overview.component';
import { TaskListComponent } from '../../../components/task-list/task-list.component';

/** A job of the sample company. Its cost centre has an address of its own. */
const PUMP = {
  Id: 1005,
  CompanyId: 0,
  CustomerName: 'Moreton Strata Services',
  CustomerPhoneNumber: '07 5550 0134',
  CustomerEmail: 'moreton@mail.example',
  SiteName: 'Moreton Strata Services',
  SiteAddress: '60 Tower Street, Brisbane City, QLD, 4000, Australia',
  SiteContact: 'Front desk',
  SitePhone: '07 5550 0134',
  SiteMobile: '0491 570 313',
  ProjectManagerName: 'Grace Walker',
  Sections: {
    10050: {
      Departments: {
        10052: {
          DepartmentName: 'Maintenance',
          SiteName: 'Car park',
          SiteAddress: '3 Wharf Street, Brisbane City, QLD, 4000',
        },
      },
    },
  },
};

/**
 * These widgets are fed by the fields below, so a field that is renamed has to be renamed in the
 * template too.
 */
@Component({
  selector: 'gallery-people',
  templateUrl: './people.component.html',
  imports: [
    AssetsSummaryNewComponent,
    CostCenterOverviewComponent,
    CustomerAndSiteComponent,
    CustomerOverviewComponent,
    LocationOverviewComponent,
    TaskListComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeopleComponent {
  /**
   * In this sample the sections and departments are objects keyed by id, not arrays.
   */
  readonly job = fromServer(Job, PUMP);
  /**
   * Has to equal the key of the department in PUMP. With another number there would be no matching
   * cost centre, and its car park address could not be found.
   */
  readonly costCenter = 10052;
  /**
   * The same company as the CompanyId of PUMP. The 0 is a real value here, so code that reads it
   * must not take it for a missing one.
   */
  readonly beginning = { companyId: 0 };
  readonly opener = { source: '/gallery' };
  /**
   * Has a name and a mobile number but no email, landline or site, which shows what the widgets do
   * with gaps.
   */
  readonly withoutEmail = fromServer(Job, { CustomerName: 'Daniel Okafor', CustomerMobile: '0491 570 158' });
  /**
   * Name, site and address are each far wider than a phone screen, which shows where the widgets
   * wrap or cut a text.
   */
  readonly longName = fromServer(Job, {
    CustomerName: 'The Trustee for the Moreton Bay and Redlands Community Housing Cooperative Maintenance Fund',
    CustomerPhoneNumber: '07 5550 0134',
    CustomerMobile: '0491 570 156',
    CustomerEmail: 'maintenance@housing.example',
    SiteName: 'Redlands Community Housing, Building C, Pump Room on the Lower Basement Level',
    SiteAddress: '118-124 Upper Foreshore Esplanade, Wellington Point, QLD, 4160, Australia',
  });
}
