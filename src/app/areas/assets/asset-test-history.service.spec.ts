import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { AssetTestHistoryService } from './asset-test-history.service';

describe('the tests of an asset', () => {
  const get = vi.fn();
  const presentToast = vi.fn();
  let assetTestHistoryService: AssetTestHistoryService;

  beforeEach(async () => {
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { get } },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    await TestBed.inject(UserService).update({ currentModule: 'SE' });
    assetTestHistoryService = TestBed.inject(AssetTestHistoryService);
  });

  it('come page by page, and say what they lack', async () => {
    get.mockResolvedValue([
      { TestRecordDate: '2030-03-03', TestRecordEmployee: 'Ann', ServiceLevelName: 'Yearly', TestResult: 'Pass' },
      { TestRecordDate: '', ServiceLevelName: '', TestResult: 'No Test' },
    ]);
    expect(await assetTestHistoryService.getAssetHistory(6, 3, 901)).toMatchObject([
      { testRecordDate: '03/03/2030', testRecordEmployee: 'Ann', serviceLevelName: 'Yearly', testResult: 'Pass' },
      { testRecordDate: '', testRecordEmployee: 'No technician', serviceLevelName: 'No service level.' },
    ]);
    expect(get).toHaveBeenCalledWith('companies/3/assetHistory/901?offset=6&module=SE');
  });

  it('tell once why they don’t come, unless the user is being logged out', async () => {
    const expired = TestBed.inject(ApiMessageErrorService).apiErrorCodes.INVALID_REFRESH_TOKEN.message;
    for (const text of ['Server error', expired]) {
      get.mockRejectedValue(text);
      await expect(assetTestHistoryService.getAssetHistory(1, 3, 901)).rejects.toBe(text);
    }
    expect(presentToast.mock.calls.map(([text]) => text)).toEqual(['Server error']);
  });
});
