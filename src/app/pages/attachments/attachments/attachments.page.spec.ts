/*
 * Drives the attachments page through its option menu, with the menu service replaced by stubs
 * that answer at once. Two photos go in through the nav params; one is renamed, then both are
 * deleted. The checks read the rendered text, the published events and the navigation.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { ProjectAttachment } from '../../../areas/projects/project-attachment';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { AttachmentMenuService } from '../attachment-menu.service';
import { AttachmentsPage } from './attachments.page';

it('renames and removes photos, tells what is left of them, and closes with the last one', () => {
  const navigateBack = vi.fn();
  TestBed.configureTestingModule({
    providers: [withServer(), { provide: NavController, useValue: { navigateBack } }],
  });
  const menu = TestBed.inject(AttachmentMenuService);
  // Calls the page's callback with a fixed name, as if it had been typed.
  vi.spyOn(menu, 'rename').mockImplementation(async (_, rename) => void rename('roof.jpg'));
  vi.spyOn(menu, 'delete').mockImplementation(async (_, remove) => void remove());
  const image = { base64: '', imageName: '', displayImagePrefix: 'data:,' };
  const photo = (name: string) =>
    Object.assign(new ProjectAttachment(), { name, image, timetaken_at: '2025-02-03 09:05:00.000+0000' });
  // The page deletes by id, so the counts below hold only if each photo has an id of its own.
  const photos = [photo('leak.jpg'), photo('tap.jpg')];
  TestBed.inject(NavParamsService).navParams = { attachments: photos };
  // Holds how many photos remain after each deletion, as told by the event.
  const left: number[] = [];
  TestBed.inject(EventService).events.ATTACHMENTS_UPDATED.subscribe(rest => left.push((rest as []).length));
  const fixture = TestBed.createComponent(AttachmentsPage);
  fixture.componentInstance.ionViewWillEnter();
  fixture.detectChanges();
  let timeStamp = 0;
  const choose = (action: 'Rename' | 'Delete', at = 0) => {
    // A second later than the tap before, because the buttons ignore a double tap.
    const tap = Object.defineProperty(new MouseEvent('click'), 'timeStamp', { value: (timeStamp += 1000) });
    // Runs the chosen action instead of showing a menu, for this one tap.
    vi.spyOn(menu, 'open').mockImplementationOnce(async actions => void actions[action]());
    fixture.nativeElement.querySelectorAll('ion-item ion-button')[at].dispatchEvent(tap);
    fixture.detectChanges();
    return textsOf(fixture.nativeElement);
  };

  expect(choose('Rename', 1)).toEqual(expect.arrayContaining(['Attachments (2)', 'leak.jpg', 'roof.jpg']));
  // The page renames the very object that was passed in, so no event is needed for it.
  expect(photos[1].name).toBe('roof.jpg');
  expect(choose('Delete')).toContain('Attachments (1)');
  expect(navigateBack).not.toHaveBeenCalled();
  expect(choose('Delete')).toContain('You have no attachments yet.');
  // Two photos less one is 1, less another is 0.
  expect(left).toEqual([1, 0]);
  expect(navigateBack).toHaveBeenCalledWith('/project-times');
});
