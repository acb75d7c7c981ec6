import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { environment } from '../../../../environments/environment';
import { LoginNavParams, LoginService } from '../../../shell/session/login.service';
import { ChangeDomainPage } from './change-domain.page';

const [standard, cloud] = environment.DOMAIN_SUFFIXES;

describe('ChangeDomainPage', () => {
  // The cases share this mock, which is why they look at its last call.
  const navigateBack = vi.fn();

  /** Opens the page on a built-in domain or on one of the user's own, and tells what is left of both. */
  function open(defaultDomain: string, userDefinedDomain: string, returnTo: LoginNavParams['returnTo'] = 'LoginPage') {
    const login = { userDefinedDomain, username: 'sam', password: '', buildIdentifier: 'riverbend' };
    const loginDetails = { defaultDomain, login };
    TestBed.configureTestingModule({
      providers: [
        { provide: LoginService, useValue: { navParams: { returnTo, loginDetails } } },
        { provide: NavController, useValue: { navigateBack } },
      ],
    });
    const page = TestBed.createComponent(ChangeDomainPage).componentInstance;
    // `domains` is a function because the page changes the object after `open()` has returned.
    return { page, domains: () => [loginDetails.defaultDomain, login.userDefinedDomain] };
  }

  // Enters each prefix in turn. From the second letter on, the built-in control is already empty,
  // and the remembered suffix must survive that.
  const type = (page: ChangeDomainPage, text: string) => {
    for (let length = 1; length <= text.length; length++) enter(page, text.slice(0, length));
  };
  const enter = (page: ChangeDomainPage, text: string) => {
    page.changeDomainForm.controls.userDefinedDomain.setValue(text);
    page.uncheckDefault();
  };
  // The control gets the suffix first, as `toggleDefault()` itself doesn't set it.
  const tap = (page: ChangeDomainPage, suffix: string) => {
    page.changeDomainForm.controls.defaultDomain.setValue(suffix);
    page.toggleDefault(suffix);
  };

  it.each([
    [
      "a domain of one's own",
      [standard, ''],
      (page: ChangeDomainPage) => type(page, 'Jobs.Example'),
      ['', '.jobs.example'],
    ],
    ['one with its point', [standard, ''], (page: ChangeDomainPage) => type(page, '.jobs'), ['', '.jobs']],
    ['the other built-in one', ['', '.jobs'], (page: ChangeDomainPage) => tap(page, cloud), [cloud, '']],
    [
      'none, after one was typed',
      [cloud, ''],
      (page: ChangeDomainPage) => (type(page, 'jobs'), enter(page, '')),
      [cloud, ''],
    ],
    ['none, where there was one', ['', '.jobs'], (page: ChangeDomainPage) => enter(page, ''), [standard, '']],
  ])('"Change" takes over %s', async (_, [builtIn, own], act, expected) => {
    // `returnTo` is 'ResetPassword' here to show that "Change" leads to the login page regardless.
    const { page, domains } = open(builtIn, own, 'ResetPassword');
    act(page);
    await page.updateUI();
    expect(domains()).toEqual(expected);
    expect(navigateBack).toHaveBeenLastCalledWith('/login');
  });

  it('"Close" doesn’t apply a typed domain, but never leaves the address without one', async () => {
    const { page, domains } = open('', '.jobs', 'ResetPassword');
    // The tap finds no built-in domain in the details and stores `cloud` there at once. The typing
    // that follows clears just the form control, so `cloud` is what remains after closing.
    tap(page, cloud);
    type(page, 'typed');
    await page.navigateBack();
    expect(domains()).toEqual([cloud, '']);
    expect(navigateBack).toHaveBeenLastCalledWith('/reset-password');
  });
});
