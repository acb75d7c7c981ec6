import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { of, throwError } from 'rxjs';
import { withServer } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { AppLauncherService } from '../../base/device/app-launcher.service';
import { ClipboardService } from '../../base/device/clipboard.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { AppEventsService } from '../../shell/session/app-events.service';
import { AgendaTSService } from '../agenda/agenda-ts.service';

const openUrl$ = vi.fn();
const write$ = vi.fn();
const presentToast = vi.fn();
const create = vi.fn(async (_options: { buttons: { text: string; handler?: () => void }[] }) => ({ present: vi.fn() }));

beforeEach(async () => {
  vi.clearAllMocks();
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T08:00') });
  openUrl$.mockReturnValue(of(true));
  write$.mockReturnValue(of(undefined));
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: ActionSheetController, useValue: { create } },
      { provide: AppLauncherService, useValue: { openUrl$ } },
      { provide: ClipboardService, useValue: { write$ } },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue(undefined);
  TestBed.inject(AppEventsService).subscribe();
  await TestBed.inject(UserService).update({
    employeeId: 7,
    name: 'Ann',
    currentModule: 'SE',
    mobileAPIVersion: '6.0',
  });
});

afterEach(() => vi.useRealTimers());

async function tap(text: string): Promise<void> {
  const info = { projectID: 4, isQuote: true, companyID: 2 };
  await TestBed.inject(AgendaTSService).clickPhone('Bob Lee', '0400 111 222', info);
  create.mock.lastCall![0].buttons.find(button => button.text === text)!.handler!();
}
const queued = () => TestBed.inject(ApiMessageDbService).get();

it.each([
  ['Call', 'tel:0400111222', 'called'],
  ['Message', 'sms:0400111222', 'messaged'],
])('%s opens the phone’s app and leaves a line in the project’s log', async (button, url, verb) => {
  await tap(button);
  expect(openUrl$).toHaveBeenCalledExactlyOnceWith(url);
  const [message] = await vi.waitFor(async () => {
    const messages = await queued();
    expect(messages).toHaveLength(1);
    return messages;
  });
  expect(message.getBody()).toMatchObject({
    message: `Ann ${verb} Bob Lee - 0400 111 222`,
    projectID: 4,
    isQuote: true,
    employeeID: 7,
    moduleName: 'SE',
    date: expect.stringMatching(/^2026-03-05 08:00:00\.\d{3}[+-]/),
  });
});

it.each([
  ['fails', () => throwError(() => new Error('no app'))],
  ['is refused', () => of(false)],
])('tells the technician where opening %s', async (_, answer) => {
  openUrl$.mockImplementation(answer);
  await TestBed.inject(AgendaTSService).openEmail('bob@example.com');
  expect(openUrl$).toHaveBeenCalledWith('mailto:bob@example.com');
  expect(presentToast).toHaveBeenCalledExactlyOnceWith('Cant find app, check it is installed');
});

it('leaves no line about a project that the server does not know yet', async () => {
  for (const projectID of [0, 4])
    await TestBed.inject(AgendaTSService).openPhone('Bob Lee', '1', { projectID, isQuote: true, companyID: 2 });
  const messages = await vi.waitFor(async () => {
    const found = await queued();
    expect(found).not.toEqual([]);
    return found;
  });
  expect(messages.map(({ entity }) => entity!.tarVEXId)).toEqual([4]);
});

it('says that a number was copied only when it was', async () => {
  await tap('Copy number');
  await vi.waitFor(() => expect(presentToast).toHaveBeenCalledExactlyOnceWith('Copied to clipboard'));
  expect(write$).toHaveBeenCalledWith('0400 111 222');
  write$.mockReturnValue(throwError(() => new Error('denied')));
  await TestBed.inject(AgendaTSService).copyToClipBoard('0400 111 222');
  expect(presentToast).toHaveBeenCalledOnce();
});
