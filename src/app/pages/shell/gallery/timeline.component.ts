import { ChangeDetectionStrategy, Component, OnInit, ViewChild } from '@angular/core';
import { Job } from '../../../areas/projects/job';
import { SalesProject } from '../../../areas/sales/sales-project';
import { formatDate } from '../../../base/basics/dates';
import { fromServer } from '../../../base/store/from-server';
import { TimelineItem } from '../../../components/list-timeline/list-timeline-item.component';
import { ListTimelineComponent } from '../../../components/list-timeline/list-timeline.component';
import { UserWarningsComponent } from '../../../components/user-warnings/user-warnings.component';

const WALSH = {
  tarVEXId: 1004,
  customerName: 'Ellen Walsh',
  address: '8 Jacaranda Street, New Farm, QLD, 4005, Australia',
  scheduledCostCenterName: 'Hot water system leaking',
  statusColor: '#1976d2',
  startTime: '07:30',
  endTime: '09:30',
  project: fromServer(Job, { Id: 1004 }),
};

@Component({
  selector: 'gallery-timeline',
  templateUrl: './timeline.component.html',
  imports: [ListTimelineComponent, UserWarningsComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryTimelineComponent implements OnInit {
  @ViewChild(UserWarningsComponent, { static: true }) private readonly warnings!: UserWarningsComponent;

  readonly today = formatDate();
  readonly items: TimelineItem[] = [
    WALSH,
    { ...WALSH, isRecordingOn: true, project: Object.assign(fromServer(Job, { Id: 1004 }), { draft: true }) },
    { ...WALSH, startTime: undefined, address: '', project: fromServer(Job, { Id: 1004, DueDate: this.today }) },
    // An archived job. In some companies, nobody may change it.
    { ...WALSH, project: fromServer(Job, { Id: 1004, Stage: 6 }) },
    {
      ...WALSH,
      customerName: 'The Trustee for the Moreton Bay and Redlands Community Housing Cooperative Maintenance Fund',
      siteName: 'Building C, Pump Room on the Lower Basement Level',
      companyName: 'Riverbend Gas & Heating',
    },
    {
      tarVEXId: null,
      activityName: 'Toolbox talk',
      customerName: '',
      address: '',
      statusColor: '#5b4bb7',
      startTime: '07:00',
      endTime: '07:30',
      project: fromServer(Job, {}),
    },
  ];
  readonly salesItems: TimelineItem[] = [{ ...WALSH, project: fromServer(SalesProject, { Id: 2001, IsQuote: true }) }];
  readonly serviceItems: TimelineItem[] = [{ ...WALSH, mobileStatusColor: '#2e7d32' }, this.items[5]];
  tapped = '';

  ngOnInit(): Promise<void> {
    return this.warnings.checkWarnings();
  }
}
