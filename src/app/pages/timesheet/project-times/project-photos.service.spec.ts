import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { withServer } from '../../../../testing/server';
import { PhotoPickerService } from '../../../areas/attachments/photo-picker.service';
import { Job } from '../../../areas/projects/job';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { ApiMessageDataService } from '../../../base/queue/api-message-data.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { fromServer } from '../../../base/store/from-server';
import { ProjectPhotos } from './project-photos.service';

let photos: ProjectPhotos;
let times: ProjectTimes;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [withServer(), TimeSelectionUtils, ProjectTimes, ProjectPhotos] });
  photos = TestBed.inject(ProjectPhotos);
  times = TestBed.inject(ProjectTimes);
  times.projectInfo = fromServer(Job, { Id: 57, CompanyId: 2 });
});

const pick = async (count: number) => {
  const picked = Array.from({ length: count }, (_, at) => ({
    base64: `p${at}`,
    imageName: `${at}.jpg`,
    displayImagePrefix: '',
  }));
  const pickPhotos = vi.spyOn(TestBed.inject(PhotoPickerService), 'pickPhotos').mockResolvedValue(picked);
  await photos.imagePicker();
  return pickPhotos;
};

it.each([
  [0, undefined, false, 'Cancel'],
  [7, undefined, false, 'Show attachments (7)'],
  [8, 'You can add 2 more images. (Max. 10 per project.)', false, 'Show attachments (8)'],
  [10, "Sorry you can't add any more images. (Max. 10 at a time.)", true, 'Show attachments (10)'],
])('with %d photos the sheet says: %s', async (count, hint, isFull, last) => {
  const create = vi
    .spyOn(TestBed.inject(ActionSheetController), 'create')
    .mockResolvedValue({ present: async () => {} } as HTMLIonActionSheetElement);
  await pick(count);
  await photos.attachmentsActionSheet();
  const { subHeader, buttons } = create.mock.lastCall![0]!;
  const [camera, , ...others] = buttons as { text: string; disabled?: boolean }[];
  expect([subHeader, camera.disabled, others.at(-1)!.text]).toEqual([hint, isFull, last]);
});

it('takes ten photos at most, though the phone gives more', async () => {
  await pick(6);
  expect(await pick(9)).toHaveBeenLastCalledWith(4);
  expect(times.projectInfo.attachments).toHaveLength(10);
});

it('sends each photo once, and keeps it if it cannot be stored', async () => {
  await pick(2);
  const data = TestBed.inject(ApiMessageDataService);
  vi.spyOn(data, 'store').mockRejectedValueOnce(new Error('full'));
  await expect(photos.submit()).rejects.toThrow('full');
  expect(times.projectInfo.attachments).toHaveLength(2);
  await photos.submit();
  await photos.submit();
  expect((await data.get()).map(({ record }) => record.base64)).toEqual(['p0', 'p1']);
  expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(2);
});
