/** The modules that the app can open at its start; the user record flags the chosen one. */
export const DEFAULT_MODULES = [
  { code: 'SA', name: 'defaultSales', flag: 'isDefaultSales', address: '/tabs', recordsTime: false },
  { code: 'TS', name: 'defaultTimesheet', flag: 'isDefaultTimesheet', address: '/timesheet-tabs', recordsTime: true },
  { code: 'SE', name: 'defaultService', flag: 'isDefaultService', address: '/service-tabs', recordsTime: true },
  { code: 'ST', name: 'defaultStock', flag: 'isDefaultStock', address: '/stock-po-list', recordsTime: false },
] as const;
