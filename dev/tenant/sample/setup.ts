import { withTax, type ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';
import { companyIds, COST_CENTRES, PRIYA, SAM } from './company.ts';

export const NORMAL_TIME = 31;

/** What the office has set up. Company 0 stands for what all companies share. */
export function sampleSetup(settings: Settings) {
  const labourRate = (Id: number, Name: string, CostRate: number, SellRate: number, Multiplier = 1): ServerRecord => ({
    Id,
    Name,
    CompanyId: 0,
    CostRate,
    CostRateInc: withTax(CostRate),
    SellRate,
    SellRateInc: withTax(SellRate),
    Markup: Math.round((SellRate / CostRate - 1) * 10000) / 100,
    Multiplier,
    CustomerTemplate: true,
    TaxCodeId: 1,
    IsDefault: Id === 71,
    IsRemoved: false,
    IncOverhead: true,
  });
  const scheduleRate = (Id: number, Name: string): ServerRecord => ({
    Id,
    Name,
    CompanyId: 0,
    ShowInMobile: true,
    ActivityOnly: false,
  });
  const employee = (Id: number, Name: string, IsContractor = false): ServerRecord => ({
    Id,
    Name,
    IsContractor,
    AssignedCompanies: companyIds(settings),
    AssignedCostCentreIDs: Object.values(COST_CENTRES).map(({ Id }) => Id),
    IsSalesperson: Id === SAM,
  });
  const mobileStatus = (ID: number, Name: string, Color: string, ScheduleEffect: number, more = {}): ServerRecord => ({
    ID,
    StatusID: ID,
    Name,
    Color,
    CompanyID: 0,
    IsQuote: 0,
    IsRemoved: 0,
    IsRequired: 1,
    Required: 1,
    ScheduleEffect,
    IsBreak: 0,
    DisplayOrder: ID,
    ...more,
  });

  return {
    costCentres: [
      ...Object.values(COST_CENTRES).map(costCentre => ({ ...costCentre, IsMembership: false })),
      { Id: 105, Name: 'Home care plan', IsMembership: true },
    ].map(costCentre => ({ ...costCentre, CompanyId: 0, Archived: false })),
    zones: ['Inner city', 'North side', 'South side', 'Bayside'].map((Name, at) => ({
      Id: at + 1,
      Name,
      CompanyId: 0,
    })),
    taxCodes: [
      { Id: 1, Name: 'GST', Code: 'GST', Rate: 10, IsPartIncomeDefault: true, IsLaborIncomeDefault: true },
      { Id: 2, Name: 'GST free', Code: 'FRE', Rate: 0, IsPartIncomeDefault: false, IsLaborIncomeDefault: false },
    ].map(code => ({ ...code, Type: 'Single', Archived: false })),
    labourRates: [
      labourRate(71, 'Plumber', 62, 118),
      labourRate(72, 'Apprentice', 34, 72),
      labourRate(73, 'Plumber after hours', 93, 177, 1.5),
    ],
    scheduleRates: [
      scheduleRate(NORMAL_TIME, 'Normal time'),
      scheduleRate(32, 'Time and a half'),
      scheduleRate(33, 'Double time'),
    ],
    travelRates: [
      { ID: 41, Name: 'Travel', CompanyID: 0, IsDefault: true },
      { ID: 42, Name: 'Travel after hours', CompanyID: 0, IsDefault: false },
    ],
    activities: [
      { Id: 51, Name: 'Toolbox talk', ScheduleColor: '#8e6bbf', CompanyId: 0, LabourTypeId: NORMAL_TIME },
      { Id: 52, Name: 'Vehicle service', ScheduleColor: '#5f7d8c', CompanyId: 0, LabourTypeId: NORMAL_TIME },
    ],
    employees: [
      employee(SAM, 'Sam Taylor'),
      employee(PRIYA, 'Priya Nair'),
      employee(23, 'Jack Murray'),
      employee(24, 'Northside Drilling', true),
    ],
    plants: [
      { Id: 61, Name: 'Drain camera', isSchedulable: true, AssignedCostCentreIDs: [COST_CENTRES.drainage.Id] },
      { Id: 62, Name: 'Mini excavator', isSchedulable: true, AssignedCostCentreIDs: [COST_CENTRES.drainage.Id] },
    ].map(plant => ({ ...plant, CompanyId: companyIds(settings)[0] })),
    projectStatuses: [
      { ID: 1, Name: 'Scheduled', Color: '#1976d2' },
      { ID: 2, Name: 'In progress', Color: '#f59e0b' },
      { ID: 3, Name: 'Waiting for parts', Color: '#c2410c' },
      { ID: 4, Name: 'Work finished', Color: '#2e7d32' },
    ].map(status => ({ ...status, CompanyID: 0, DisplayOrder: status.ID })),
    mobileStatuses: [
      mobileStatus(11, 'Travelling', '#7b61c9', 0),
      mobileStatus(12, 'Onsite', '#1976d2', 0, { JobStatusCode: 2, Stage: 3 }),
      mobileStatus(13, 'Lunch', '#78909c', 3, { IsRequired: 0, Required: 0, IsBreak: 1 }),
      mobileStatus(14, 'Parts needed', '#c2410c', 2, { IsRequired: 0, Required: 0, JobStatusCode: 3, Stage: 3 }),
      mobileStatus(15, 'Finished', '#2e7d32', 3, { JobStatusCode: 4, Stage: 4 }),
      mobileStatus(43, 'Pre Audit Completed', '#00707a', 0),
      mobileStatus(54, 'Post Audit Completed', '#00707a', 0),
    ].flatMap(status => [status, { ...status, ID: status['ID'] + 10, StatusID: status['ID'] + 10, IsQuote: 1 }]),
  };
}
