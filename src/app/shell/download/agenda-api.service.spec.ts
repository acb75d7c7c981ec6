import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { PricingTier } from '../../areas/prices/pricing-tier';
import { PricingTiersService } from '../../areas/prices/pricing-tiers.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { APIService } from '../../base/server/api.service';
import { ConfigService } from '../../base/server/config.service';
import { Company } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { AgendaAPIService } from './agenda-api.service';

describe('AgendaAPIService', () => {
  const get = vi.fn();
  let projects: ProjectsService;

  const project = (tarVEXId: number, fields: ServerRecord = {}) =>
    Object.assign(new SalesProject(), { tarVEXId, isQuote: false, draft: false, companyId: 1, ...fields });
  const stored = async () =>
    (await projects.get()).map(
      ({ tarVEXId, isQuote, description }) => `${isQuote ? 'Q' : 'J'}${tarVEXId}${description}`,
    );

  beforeEach(async () => {
    get.mockReset();
    TestBed.configureTestingModule({
      providers: [withSqlite(), { provide: APIService, useValue: { get, COMPANY_SHARED_GET_ALL: 'shared_get_all' } }],
    });
    projects = TestBed.inject(ProjectsService);
    await TestBed.inject(UserService).update({ assignedCompanies: [{ id: 1 }, { id: 2 }] as Company[] });
    await TestBed.inject(ConfigService).update({ settings: { company: { isMultiCompany: true }, incTax: true } });
    await projects.store([
      project(10, { id: 'ten' }),
      project(11),
      project(12, { draft: true, description: ' edited' }),
      project(0, { draft: true, description: ' new' }),
      project(20, { companyId: 2 }),
    ]);
  });

  const answerWith = (...companies: unknown[]) => {
    for (const data of companies) {
      if (data instanceof Error) get.mockRejectedValueOnce({ status: 500, message: data.message });
      else get.mockResolvedValueOnce({ data, headers: {} });
    }
    return TestBed.inject(AgendaAPIService).downloadAgenda();
  };

  it('takes over today’s work, and keeps the work of a company whose download fails', async () => {
    const Jobs = [{ Id: 10, Description: ' again' }, { Id: 12 }, null];
    await answerWith({ Jobs, Quotes: [{ Id: 10 }] }, new Error('Server error'));
    expect((await stored()).toSorted()).toEqual(['J0 new', 'J10 again', 'J12 edited', 'J20', 'Q10']);
    expect((await projects.getById('ten'))?.description).toBe(' again');

    await answerWith({ Jobs: [] }, {});
    expect((await stored()).toSorted()).toEqual(['J0 new', 'J12 edited']);
  });

  it('leaves what the technician opens meanwhile, and what he writes then is kept', async () => {
    const opened = (await projects.getById('ten'))!;
    const refresh = answerWith({ Jobs: [] }, {});
    projects.project = opened;
    await refresh;
    await projects.updateProject(Object.assign(opened, { description: ' signed' }), true);
    expect((await stored()).toSorted()).toEqual(['J0 new', 'J10 signed', 'J12 edited']);
  });

  it('keeps everything while nobody answers', async () => {
    await answerWith(new Error('Server error'), null);
    expect(await stored()).toHaveLength(5);
  });

  it('prices materials as the pricing tier does, if there is one', async () => {
    await TestBed.inject(PricingTiersService).store(Object.assign(new PricingTier(), { tarVEXId: 3, markup: 35 }));
    const Jobs = [
      { Id: 1, MaterialMarkup: 5, PricingTierId: 3 },
      { Id: 2, MaterialMarkup: 5, PricingTierId: 4 },
      { Id: 3, MaterialMarkup: 5, PricingTierId: 3, UseDefaultMaterialMarkup: false },
    ];
    await answerWith({ Jobs }, {});
    const markups = (await projects.get({ filters: { draft: false } })).map(({ materialMarkup }) => materialMarkup);
    expect(markups).toEqual([35, 5, 5]);
  });
});
