import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { User } from './user';
import { UserService } from './user.service';

describe('UserService', () => {
  let userService: UserService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: withSqlite() });
    userService = TestBed.inject(UserService);
  });

  const store = (fields: Partial<User>) => userService.store({ ...userService.create(), ...fields });

  it('stores no password, whoever writes the record, and leaves it to the login', async () => {
    const user = userService.create();
    user.loginDetails.login.password = 'secret';
    await userService.store(user);
    expect((await userService.get())?.loginDetails.login.password).toBe('');
    await userService.update({ loginDetails: user.loginDetails });
    expect((await userService.get())?.loginDetails.login.password).toBe('');
    expect(user.loginDetails.login.password).toBe('secret');
  });

  it('loses no field when several change at once, the first of them making the record', async () => {
    await Promise.all([
      userService.update({ name: 'Ann' }),
      userService.update({ isTime24: true }),
      userService.update({ deviceToken: 'token' }),
    ]);
    expect(await userService.get()).toMatchObject({
      name: 'Ann',
      isTime24: true,
      deviceToken: 'token',
      downloadImages: true,
    });
  });

  it('clears what is personal at a logout and keeps what the next login reuses', async () => {
    const { loginDetails } = userService.create();
    Object.assign(loginDetails.login, { username: 'ann', buildIdentifier: 'demo' });
    const kept = {
      loginDetails,
      downloadImages: false,
      defaultModule: 'defaultService',
      isDefaultService: true,
    } as const;
    await store({
      ...kept,
      employeeId: 7,
      name: 'Ann',
      defaultCompany: { id: 3 },
      currentModule: 'SE',
      preferredLanguage: 'de_DE',
      prevPreferredLanguage: 'en_AU',
    });
    await userService.clearData();
    expect(await userService.get()).toMatchObject({
      ...kept,
      employeeId: 0,
      name: '',
      defaultCompany: {},
      currentModule: '',
      preferredLanguage: 'de_DE',
      prevPreferredLanguage: 'de_DE',
    });
  });

  it('finds companies by id, the default one first', async () => {
    const company = (id: number, name: string) => ({ id, name }) as User['assignedCompanies'][0];
    await store({ defaultCompany: { id: 1, name: 'Main' }, assignedCompanies: [company(1, 'Copy'), company(2, '')] });
    expect((await userService.getCompany())?.name).toBe('Main');
    expect((await userService.getCompany(1))?.name).toBe('Main');
    expect((await userService.getCompany(2))?.id).toBe(2);
    expect(await userService.getCompanyNameById(2)).toBe('');
    expect(await userService.getCompanyNameById(9)).toBeUndefined();
  });

  it.each([
    [{ currentModule: '', isDefaultService: true }, 'SE', 'SE'],
    [{ currentModule: 'TS', isDefaultService: true }, 'SA', 'TS'],
    [{ currentModule: 'SE' }, 'SE', 'SE'],
    [{ currentModule: null, isDefaultStock: true }, 'SA', 'ST'],
    [{}, 'SA', 'SA'],
  ] as [Partial<User>, string, string][])('with %o asks for Sales data as %s while in %s', async (user, code, name) => {
    await store(user);
    expect(await userService.getCurrentModule('SA')).toBe(code);
    expect(await userService.getCurrentModuleName()).toBe(name);
  });

  it.each([
    ['10.10.0', '9.2', -1],
    ['9.0.27', '9.0.27', 1],
    ['4.0', '19.0', 1],
    ['6.0', '', -1],
    ['7.0', '7', 1],
    ['21', '20.9.9', -1],
    ['12.0', '12.1', 1],
    ['12.0', '13', 1],
  ])('compares the required version %s with %s', (required, actual, result) => {
    expect(userService.compareVersion(required, actual)).toBe(result);
  });

  it.each([
    ['demo', '.host', 'own.example', 'demo.host'],
    ['demo', '', '.own.example', 'demo.own.example'],
    ['', '.host', '', ''],
  ])('builds the address of %s with %s or %s', (buildIdentifier, defaultDomain, userDefinedDomain, address) => {
    const user = userService.create();
    user.loginDetails = { defaultDomain, login: { username: '', password: '', userDefinedDomain, buildIdentifier } };
    expect(userService.getBuildURL(user)).toBe(address);
  });
});
