import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { CompanySharing } from '../../base/server/config';
import { ConfigService } from '../../base/server/config.service';
import { Company } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { SetupCostCenter } from './setup-cost-center';
import { SetupCostCentersService } from './setup-cost-centers.service';
import { SetupService } from './setup.service';

describe('SetupService', () => {
  let setupService: SetupService;

  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: withSqlite() });
    setupService = TestBed.inject(SetupService);
    const assignedCompanies = [{ id: 0 }, { id: 7 }] as Company[];
    await TestBed.inject(UserService).update({ defaultCompany: { id: 7 }, assignedCompanies });
  });

  const setCompany = (company: CompanySharing) =>
    TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });

  it.each([
    ['a single company', { isMultiCompany: false }, 0, 0, undefined],
    ['several companies with one setup', { isMultiCompany: true, sharedSetup: true }, 7, 0, [7]],
    ['several companies', { isMultiCompany: true }, 7, 7, [7]],
  ])('gives the companies and the setup of a tenant with %s', async (_, company, defaultId, selectedId, listed) => {
    await setCompany(company);
    expect(await setupService.getDefaultCompanyId()).toBe(defaultId);
    expect(await setupService.getSelectedCompanyId(7)).toBe(selectedId);
    expect((await setupService.getMulticompanyList())?.map(({ id }) => id)).toEqual(listed);
  });

  it('knows whether a company has a cost centre that a project could use', async () => {
    await setCompany({ isMultiCompany: true });
    const costCenter = (differences: ServerRecord = {}) =>
      new SetupCostCenter({ companyId: 7, archived: false, isMembership: false, ...differences });
    const costCenters = TestBed.inject(SetupCostCentersService);
    await costCenters.store([
      costCenter({ archived: true }),
      costCenter({ isMembership: true }),
      costCenter({ companyId: 8 }),
    ]);
    expect(await setupService.getIsValidDefaultCostCenterId(7)).toBe(false);
    expect(await setupService.getIsValidDefaultCostCenterId(0)).toBe(true);
    await costCenters.store([costCenter()]);
    expect(await setupService.getIsValidDefaultCostCenterId(7)).toBe(true);
  });
});
