import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { Customer } from '../../../areas/customers/customer';
import { Site } from '../../../areas/customers/site';
import { PricingTier } from '../../../areas/prices/pricing-tier';
import { PricingTiersService } from '../../../areas/prices/pricing-tiers.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { formatDate } from '../../../base/basics/dates';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ConfigService } from '../../../base/server/config.service';
import { fromServer } from '../../../base/store/from-server';
import { NewProject } from './new-project.service';

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: [withSqlite(), NewProject] });
});

it('prices a project by its customer and site, also when others are chosen, and keeps no half of one', async () => {
  const company = { isMultiCompany: false, sharedCatalog: true };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  for (const tier of [
    { Id: 3, Markup: 25 },
    { Id: 8, Markup: 60, IsDefault: true },
  ])
    await TestBed.inject(PricingTiersService).store(fromServer(PricingTier, tier), true);
  const stored = () => TestBed.inject(ProjectsService).get();
  const newProject = TestBed.inject(NewProject);
  newProject.isQuote = true;

  const member = fromServer(Customer, {
    Id: 1,
    PartTaxCodeId: 5,
    LabourTaxCodeId: 6,
    ActiveMembership: { Id: 9, Discount: 10, ExpiryDate: formatDate() },
    PricingTiers: [{ Id: 3, MaterialMarkup: 40, UsePricingTierDefault: true }],
  });
  await newProject.setCustomer(member);
  expect(await stored()).toEqual([]);
  await newProject.setSite(fromServer(Site, { Id: 2, PartTaxCodeId: 7 }));
  const membership = (tarVEXId: number, discount: number) => ({
    projectMembership: { tarVEXId, discount, isMembershipApplied: !!discount },
  });
  expect(await stored()).toMatchObject([
    {
      isQuote: true,
      draft: true,
      itemTaxCodeTarVEXId: 7,
      labourTaxCodeTarVEXId: 6,
      ...membership(9, 10),
      pricingTierTarVEXId: 3,
      materialMarkup: 25,
      useDefaultMaterialMarkup: true,
    },
  ]);

  const other = fromServer(Customer, {
    ActiveMembership: { Id: 9, Discount: 10, ExpiryDate: '2020-01-01' },
    PricingTiers: [{ Id: 4, MaterialMarkup: 15 }],
  });
  await newProject.setCustomer(null);
  await newProject.setCustomer(other);
  expect(await stored()).toMatchObject([{ itemTaxCodeTarVEXId: -1, siteId: '', siteDetails: null }]);
  await newProject.setSite(fromServer(Site, { Id: 3 }));
  await newProject.discardIncomplete();
  const pricing = { pricingTierTarVEXId: 4, materialMarkup: 15, useDefaultMaterialMarkup: false };
  expect(await stored()).toMatchObject([{ itemTaxCodeTarVEXId: 0, ...membership(0, 0), ...pricing }]);

  // A customer without a pricing tier for this company gets the company's default tier.
  await newProject.setCustomer(fromServer(Customer, { PricingTiers: [{ Id: 4, CompanyId: 2 }] }));
  const ofCompany = { pricingTierTarVEXId: 8, materialMarkup: 60, useDefaultMaterialMarkup: true };
  expect(await stored()).toMatchObject([ofCompany]);

  await newProject.setSite(null);
  await newProject.discardIncomplete();
  expect(await stored()).toEqual([]);
});

it('a quote whose customer the office has merged into another goes to that one, with all that it holds', async () => {
  const projects = TestBed.inject(ProjectsService);
  const merged = fromServer(SalesProject, {
    CustomerDetails: { Id: 1, FamilyName: 'Lee' },
    SiteDetails: { Id: 2 },
    Sections: [{ CostCenters: [{ Name: 'Kitchen' }] }],
  });
  await projects.store(Object.assign(merged, { isQuote: true, draft: true }));
  const newProject = TestBed.inject(NewProject);
  await newProject.start(merged);
  await newProject.setCustomer(null);
  await newProject.setCustomer(fromServer(Customer, { Id: 5, PartTaxCodeId: 7, LabourTaxCodeId: 7 }));
  await newProject.discardIncomplete();
  expect(await projects.get()).toMatchObject([{ customerDetails: { tarVEXId: 1 } }]);

  await newProject.setSite(fromServer(Site, { Id: 2 }));
  await newProject.complete();
  const sections = [{ costCenters: [{ name: 'Kitchen', itemTaxCodeTarVEXId: 7 }] }];
  expect(await projects.get()).toMatchObject([{ id: merged.id, customerDetails: { tarVEXId: 5 }, sections }]);
  const [message] = await TestBed.inject(ApiMessageDbService).get();
  expect(message.body).toMatchObject({ CustomerId: 5, SiteId: 2 });
});
