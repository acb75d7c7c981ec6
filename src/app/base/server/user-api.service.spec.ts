import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { EventService } from '../basics/event.service';
import { APIService } from './api.service';
import { UserAPIService } from './user-api.service';
import { UserService } from './user.service';

describe('UserAPIService', () => {
  const api = { get: vi.fn(), patch: vi.fn() };
  let userAPIService: UserAPIService;
  let userService: UserService;

  beforeEach(() => {
    vi.resetAllMocks();
    TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: api }] });
    userAPIService = TestBed.inject(UserAPIService);
    userService = TestBed.inject(UserService);
  });

  it('takes the server’s record into the stored one and changes the language at once', async () => {
    const languages: string[] = [];
    TestBed.inject(EventService).events.EVENT_TRANSLATION_CHANGE_LANGUAGE.subscribe(code => languages.push(code));
    await userService.update({ isTime24: true, appVersion: '9.1.0' });
    api.get.mockResolvedValue({
      Id: 7,
      Name: null,
      PreferredLanguage: 'fr_FR',
      DefaultCompany: { Id: 3, Name: null },
      AssignedCompanies: [{ Id: 3, CompanyLogo: 'logo.png' }],
    });
    // The stored user is passed here, and must not be taken for the server's answer.
    await userAPIService.updateCurrentUser(await userService.get());
    expect(api.get).toHaveBeenCalledWith('companies/0/currentUser/?module=CM&appVersion=9.1.0');
    expect(languages).toEqual(['fr_FR']);
    expect(await userService.get()).toMatchObject({
      isTime24: true,
      employeeId: 7,
      name: '',
      isSalesPerson: false,
      preferredLanguage: 'fr_FR',
      defaultCompany: { id: 3, name: null, serviceDefaultCostCentreId: 0 },
      assignedCompanies: [{ id: 3, name: '', companyLogo: 'logo.png' }],
    });
  });

  it('fails on an empty answer and stores nothing', async () => {
    api.get.mockResolvedValue(null);
    await expect(userAPIService.updateCurrentUser()).rejects.toMatchObject({ success: false });
    expect(await userService.get()).toBeNull();
  });

  describe('the chosen language', () => {
    beforeEach(() =>
      userService.update({
        employeeId: 7,
        defaultCompany: { id: 3 },
        preferredLanguage: 'pl_PL',
        prevPreferredLanguage: 'en_AU',
      }),
    );

    it.each([
      ['is known to the server after a 204', () => Promise.resolve({ status: 204 }), true, 'pl_PL'],
      ['waits after another status', () => Promise.resolve({ status: 200 }), false, 'en_AU'],
      ['waits without a connection', () => Promise.reject('offline'), true, 'en_AU'],
    ])('%s', async (_, answer, result, prevPreferredLanguage) => {
      api.patch.mockImplementation(answer);
      expect(await userAPIService.sendLanguage()).toBe(result);
      expect(api.patch).toHaveBeenCalledWith(
        'companies/3/employees/7',
        { UserProfile: { PreferredLanguage: 'pl_PL' } },
        { skipOfflineAlert: true, returnFullResponse: true },
      );
      expect((await userService.get())?.prevPreferredLanguage).toBe(prevPreferredLanguage);
    });

    it('outlasts a refresh that could not send it', async () => {
      api.get.mockResolvedValue({ Id: 7, Name: 'Ann', PreferredLanguage: 'en_AU' });
      await userAPIService.updateCurrentUser();
      expect(await userService.get()).toMatchObject({
        name: 'Ann',
        preferredLanguage: 'pl_PL',
        prevPreferredLanguage: 'en_AU',
      });
    });

    it('outlasts the slow answer to a refresh that began before it', async () => {
      await userService.update({ preferredLanguage: 'en_AU' });
      api.get.mockImplementation(async () => {
        await userService.update({ preferredLanguage: 'pl_PL', prevPreferredLanguage: 'pl_PL' });
        return { Id: 7, PreferredLanguage: 'en_AU' };
      });
      await userAPIService.updateCurrentUser();
      expect((await userService.get())?.preferredLanguage).toBe('pl_PL');
    });

    it('is not sent again when the server knows it', async () => {
      await userService.update({ prevPreferredLanguage: 'pl_PL' });
      expect(await userAPIService.sendLanguage()).toBe(true);
      expect(api.patch).not.toHaveBeenCalled();
    });
  });

  it('leaves the language of whoever comes next alone when its answer arrives after a logout', async () => {
    await userService.update({ employeeId: 7, preferredLanguage: 'pl_PL', prevPreferredLanguage: 'en_AU' });
    api.patch.mockImplementation(async () => {
      await userService.clearData();
      await userService.update({ prevPreferredLanguage: 'next' });
      return { status: 204 };
    });
    await userAPIService.sendLanguage();
    expect((await userService.get())?.prevPreferredLanguage).toBe('next');
  });
});
