import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { Companies, Company } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { SetupCostCenter } from './setup-cost-center';
import { SetupCostCentersService } from './setup-cost-centers.service';

/**
 * The companies that the technician works for. On a tenant with a single company there is no list of them, and the id
 * of the company is 0.
 */
@Injectable({ providedIn: 'root' })
export class SetupService {
  private readonly configService = inject(ConfigService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);
  private readonly userService = inject(UserService);

  async getCompanyDetails(): Promise<{ companyId: number; multicompany?: Companies }> {
    if (!(await this.configService.isMultiCompany())) return { companyId: 0 };
    const multicompany = await this.userService.getCompanies();
    return { companyId: multicompany.defaultCompany.id ?? 0, multicompany };
  }

  async getCompanies(): Promise<Companies | undefined> {
    return (await this.getCompanyDetails()).multicompany;
  }

  getMultiCompany(): Promise<Companies | undefined> {
    return this.getCompanies();
  }

  /**
   * The id of the default company. Unlike `getDefaultCompanyID` of the user service, this is 0 on a tenant with a
   * single company.
   */
  async getDefaultCompanyId(): Promise<number> {
    return (await this.getCompanyDetails()).companyId;
  }

  /** The id under which the setup of a company is stored: 0 if all companies share one. */
  async getSelectedCompanyId(companyId: number): Promise<number> {
    const isOwnSetup = (await this.configService.isMultiCompany()) && !(await this.configService.isSharedSetup());
    return isOwnSetup ? companyId : 0;
  }

  getCostCenterList(): Promise<SetupCostCenter[]> {
    return this.setupCostCentersService.getIfReadable();
  }

  /** Whether the company has a cost centre that a project could use. */
  async getIsValidDefaultCostCenterId(companyId?: number): Promise<boolean> {
    if (!companyId) return true;
    const selectedId = await this.getSelectedCompanyId(companyId);
    return (await this.setupCostCentersService.getSetupCostCenters(selectedId)).length > 0;
  }

  /** The companies to choose from. */
  async getMulticompanyList(): Promise<Company[] | undefined> {
    return (await this.getCompanies())?.assignedCompanies.filter(({ id }) => id !== 0);
  }
}
