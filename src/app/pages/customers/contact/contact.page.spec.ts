import { TestBed } from '@angular/core/testing';
import { throwError } from 'rxjs';
import { withKeyValueStorage } from '../../../../testing/local-store';
import { LoadingService } from '../../../base/basics/loading.service';
import { ToastService } from '../../../base/basics/toast.service';
import { DeviceAppService } from '../../../base/device/device-app.service';
import { APIService } from '../../../base/server/api.service';
import { UserService } from '../../../base/server/user.service';
import { ContactPage } from './contact.page';

const PROBLEM = 'There was a problem sending your request.';

describe('ContactPage', () => {
  const post = vi.fn<(route: string, body: object) => Promise<unknown>>();
  const presentToast = vi.fn();

  beforeEach(async () => {
    post.mockReset();
    presentToast.mockReset();
    TestBed.configureTestingModule({
      providers: [
        withKeyValueStorage(),
        { provide: APIService, useValue: { post } },
        { provide: LoadingService, useValue: { present: vi.fn(), dismiss: vi.fn() } },
        { provide: ToastService, useValue: { presentToast, dismissToast: vi.fn() } },
      ],
    });
    const userService = TestBed.inject(UserService);
    await userService.store({ ...userService.create(), email: 'sam@riverbend.example', phone: '555 0100' });
  });

  async function openAndType(entries: object) {
    const page = TestBed.createComponent(ContactPage).componentInstance;
    const opened = page.ngOnInit();
    for (const [name, text] of Object.entries(entries)) {
      const control = page.contactForm.get(name)!;
      control.setValue(text);
      control.markAsDirty();
    }
    await opened;
    return page;
  }

  it('fills in the user, but leaves what was typed meanwhile', async () => {
    const page = await openAndType({ subject: 'Help', email: 'office@riverbend.example' });
    expect(page.contactForm.value).toMatchObject({
      subject: 'Help',
      email: 'office@riverbend.example',
      phone: '555 0100',
    });
  });

  it.each([
    [
      'the server refuses it',
      async () => ({ success: false, message: 'Mailbox full' }),
      `${PROBLEM} Error: Mailbox full`,
    ],
    ['the server refuses it without a word', async () => ({ success: false, message: '' }), PROBLEM],
    ['the server says nothing', async () => null, `${PROBLEM} Error: No response from the server.`],
    ['the server is out of reach', () => Promise.reject('No connection'), `${PROBLEM} Error: No connection`],
    [
      'the session has expired, of which the logout tells',
      () => Promise.reject('Sorry, your session has expired.  You will need to log in again to continue.'),
      PROBLEM,
    ],
  ])('keeps a request when %s', async (_, answer, text) => {
    post.mockImplementation(answer);
    const page = await openAndType({ subject: 'Help', description: 'It is dark.' });
    await page.sendContactForm();
    expect(presentToast).toHaveBeenCalledExactlyOnceWith(text, expect.objectContaining({ showCloseButton: true }));
    expect(page.contactForm.value).toMatchObject({ subject: 'Help', description: 'It is dark.' });
  });

  it('tells that nothing was sent if the phone gives no information about itself', async () => {
    vi.spyOn(TestBed.inject(DeviceAppService), 'getDeviceInfo').mockReturnValue(throwError(() => new Error()));
    const page = await openAndType({ subject: 'Help' });
    await page.sendContactForm();
    expect(post).not.toHaveBeenCalled();
    expect(presentToast).toHaveBeenCalledExactlyOnceWith(PROBLEM, expect.anything());
  });
});
