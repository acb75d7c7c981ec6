import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom } from 'rxjs';
import { withKeyValueStorage } from '../../../../testing/local-store';
import { LoadingService } from '../../../base/basics/loading.service';
import { ToastService } from '../../../base/basics/toast.service';
import { DeviceKeyService } from '../../../base/device/device-key.service';
import { APIService } from '../../../base/server/api.service';
import { AuthService } from '../../../base/server/auth.service';
import { UserService } from '../../../base/server/user.service';
import { LoginService } from '../../../shell/session/login.service';
import { ResetPasswordPage } from './reset-password.page';

const PROBLEM = 'There was a problem sending your password reset request.';

const same = async (text: string) => text;

describe('ResetPasswordPage', () => {
  it.each([
    [
      'done',
      async () => ({ success: true, message: '' }),
      'Your password reset request has been submitted successfully. Please check your email.',
    ],
    ['refused', async () => ({ success: false, message: 'Unknown' }), `${PROBLEM} Error: Unknown`],
    ['refused without a word', async () => ({ success: false, message: '' }), PROBLEM],
    ['not answered', async () => null, `${PROBLEM} Error: No response from the server.`],
    ['failed', () => Promise.reject('No connection'), 'No connection'],
    ['failed without a word', () => Promise.reject(''), undefined],
  ])('asks the tenant that it shows, and tells when the request was %s', async (_, answer, text) => {
    const tokens: string[] = [];
    const post = vi.fn(async (_route: string, _body: object) => {
      tokens.push(await firstValueFrom(auth.accessToken$));
      return answer();
    });
    const presentToast = vi.fn();
    const loading = { present: vi.fn(), dismiss: vi.fn() };
    TestBed.configureTestingModule({
      providers: [
        withKeyValueStorage(),
        { provide: APIService, useValue: { post } },
        { provide: DeviceKeyService, useValue: { encrypt: same, decrypt: same } },
        { provide: LoadingService, useValue: loading },
        { provide: LoginService, useFactory: () => ({ navParams: inject(UserService).create() }) },
        { provide: NavController, useValue: {} },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    const auth = TestBed.inject(AuthService);
    await firstValueFrom(auth.setTokens$({ accessToken: 'for another tenant' }));
    const page = TestBed.createComponent(ResetPasswordPage).componentInstance;
    page.resetPasswordForm.setValue({ domainFormGroup: { buildIdentifier: 'Riverbend' }, email: 'Sam@Example.com' });
    await Promise.all([page.onResetPassword(), page.onResetPassword()]);

    expect(post).toHaveBeenCalledOnce();
    expect(post.mock.calls[0].slice(0, 2)).toEqual([
      'companies/0/resetPassword/?module=CM',
      { Email: 'sam@example.com' },
    ]);
    expect(tokens).toEqual(['']);
    expect((await TestBed.inject(UserService).get())?.loginDetails.login.buildIdentifier).toBe('riverbend');
    expect(presentToast.mock.calls.map(([message]) => message)).toEqual(text ? [text] : []);
    expect(loading.dismiss).toHaveBeenCalledOnce();
  });
});
