import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { Job } from '../../../areas/projects/job';
import { Schedule } from '../../../areas/time/schedule';
import { formatDate } from '../../../base/basics/dates';
import { fromServer } from '../../../base/store/from-server';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';

const block = (start: string, end: string, Hours: number, LabourTypeName: string) => ({
  StartTime: `${formatDate()} ${start}`,
  EndTime: `${formatDate()} ${end}`,
  Hours,
  LabourTypeName,
});
const BLOCKS = [
  block('07:30', '09:30', 2, 'Normal time'),
  block('09:30', '10:45', 1.25, 'Time and a half after hours, weekends and public holidays'),
];

@Component({
  selector: 'gallery-recorded-times',
  templateUrl: './recorded-times.component.html',
  imports: [IonList, IonListHeader, RecordedTimesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryRecordedTimesComponent {
  readonly job = fromServer(Job, { Id: 1004, CompanyId: 0 });
  readonly empty = fromServer(Schedule, {});
  readonly scheduled = fromServer(Schedule, { Blocks: BLOCKS });
  readonly recorded = fromServer(Schedule, {
    Blocks: [false, true].flatMap(IsJobCard => BLOCKS.map(one => ({ ...one, IsJobCard }))),
  });
}
