import { inDays, SAM } from '../../dev/tenant/sample/company.ts';
import { planned } from './planned.ts';

export const DAY = inDays(0);
export const HARBOUR_CAFE = 1001;
export const HOT_WATER = 1004;
export const TRAVEL_RATE = 31;
export const WORK_RATE = 41;
export const STATUS = { travelling: 10, onsite: 11, lunch: 12, completed: 13, preAudit: 43, postAudit: 54 };
export const VALVE = 9001;
export const VAN = 2;

const job = (
  Id: number,
  costCentre: number,
  CustomerName: string,
  RequestNo: string,
  SiteAddress: string,
  more: object = {},
) => ({
  Id,
  CompanyId: 0,
  IsService: true,
  RequestNo,
  CustomerName,
  CustomerID: 207,
  SiteID: 507,
  SiteName: CustomerName,
  SiteAddress,
  AutoAdjust: true,
  Stage: 2,
  Status: 1,
  DueDate: DAY,
  Technician: SAM,
  Sections: {
    [costCentre - 1]: {
      SectionName: 'Main',
      Departments: {
        [costCentre]: {
          DepartmentID: 101,
          DepartmentName: 'Plumbing',
          SiteName: CustomerName,
          SiteAddress,
          MobileStatusLogs: [],
          PurchaseOrders: [],
        },
      },
    },
  },
  Audits: [],
  ...more,
});

const schedule = (Id: number, job: number, costCentre: number, Date: string, from: string, to: string) =>
  planned(Id, [job, costCentre], [from, to], { Date, LabourTypeId: WORK_RATE });

const status = (ID: number, Name: string, Color: string, more: object = {}) => ({
  ID,
  StatusID: ID,
  Name,
  Color,
  CompanyID: 0,
  IsQuote: 0,
  IsRemoved: 0,
  Required: 1,
  ScheduleEffect: 0,
  IsBreak: 0,
  ...more,
});

/**
 * A plumber's day with only a few numbers to know, for `tenant.reset`: a café from 8 to 10, and hot water after that.
 */
export const harbourCafe = () => ({
  users: { sam: { profile: { StorageDevice: { Id: VAN, Name: 'Van 2' } } } },
  jobs: [
    job(HARBOUR_CAFE, 501, 'Harbour Cafe', 'Leaking valves', '2 Market Place, Fortitude Valley, QLD, 4006', {
      SiteContact: 'Ann Lee',
      SitePrimaryContactEmail: 'ann@harbour.example',
      CustomerEmail: 'office@harbour.example',
      CustomerPhone: '07 5550 0121',
      Notes: 'Two valves behind the coffee machine drip.',
    }),
    job(HOT_WATER, 531, 'Ellen Walsh', 'Hot water system leaking', '8 Jacaranda Street, New Farm, QLD, 4005'),
  ],
  quotes: [],
  schedules: [
    schedule(7001, HARBOUR_CAFE, 501, DAY, '08:00', '10:00'),
    schedule(7004, HOT_WATER, 531, DAY, '11:00', '13:00'),
    // Two of the ten planned valves have been used.
    {
      ...schedule(6901, HARBOUR_CAFE, 501, inDays(-1), '08:00', '10:00'),
      MaterialsUsed: [{ StockItemID: VALVE, Quantity: 2, StorageDeviceID: VAN }],
    },
  ],
  salesLines: [{ Id: 8001, CostCentre: 501, List: 'catalogs', StockItem: VALVE, Total: { Qty: 10 } }],
  catalogue: {
    [VALVE]: { CompanyId: 0, Name: 'Ball valve 20 mm', PartNo: 'BV-20', TradePrice: 24, PricingTiers: [] },
  },
  storageDevices: [{ ID: VAN, Name: 'Van 2', IsDefault: true, CompanyID: 0, parentID: 0 }],
  stock: [{ ID: VALVE, Name: 'Ball valve 20 mm', PartNo: 'BV-20', InStock: 12, StorageDeviceID: VAN, CompanyID: 0 }],
  scheduleRates: [
    { Id: WORK_RATE, Name: 'Normal time', CompanyId: 0, ShowInMobile: true, ActivityOnly: false },
    { Id: 42, Name: 'Overtime', CompanyId: 0, ShowInMobile: true, ActivityOnly: false },
  ],
  travelRates: [{ ID: TRAVEL_RATE, Name: 'Travel', CompanyID: 0, IsDefault: true }],
  mobileStatuses: [
    status(STATUS.travelling, 'Travelling', '#7b61c9'),
    status(STATUS.onsite, 'Onsite', '#1976d2'),
    status(STATUS.lunch, 'Lunch', '#78909c', { Required: 0, ScheduleEffect: 3, IsBreak: 1 }),
    status(STATUS.completed, 'Completed', '#2e7d32', { ScheduleEffect: 3 }),
    status(STATUS.preAudit, 'Pre Audit Completed', '#00707a'),
    status(STATUS.postAudit, 'Post Audit Completed', '#00707a'),
  ],
});
