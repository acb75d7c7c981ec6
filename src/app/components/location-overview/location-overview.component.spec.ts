import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { Job } from '../../areas/projects/job';
import { SalesProject } from '../../areas/sales/sales-project';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { LocationOverviewComponent } from './location-overview.component';

const job = fromServer(Job, {
  SiteName: 'Tower',
  SiteAddress: '60 Tower Street',
  Sections: { 1: { Departments: { 2: { SiteName: 'Car park', SiteAddress: '3 Wharf Street' } } } },
});
const estimate = fromServer(SalesProject, {
  SiteDetails: { Name: 'Café', Address: { Address: '2 Market Place', City: 'Brisbane' } },
});

it.each([
  ['a cost centre may lie elsewhere', '14.0', job, 2, ['Car park', '3 Wharf Street']],
  ['an older server knows only the site of the job', '13.9', job, 2, ['Tower', '60 Tower Street']],
  ['a job without a chosen cost centre is at its site', '14.0', job, undefined, ['Tower', '60 Tower Street']],
  ['an unknown cost centre shows no site rather than that of the job', '14.0', job, 3, []],
  ['Sales knows the site itself', '14.0', estimate, undefined, ['Café', '2 Market Place, Brisbane']],
])('%s', async (_, mobileAPIVersion, project, costCenterID, place) => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(UserService).update({ mobileAPIVersion });
  const fixture = TestBed.createComponent(LocationOverviewComponent);
  fixture.componentRef.setInput('projectInfo', project);
  fixture.componentRef.setInput('costCenterID', costCenterID);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(fixture.nativeElement)).toEqual(['Location', ...place]));
  expect(fixture.nativeElement.querySelector('ion-button').disabled).toBe(!place.length);
});
