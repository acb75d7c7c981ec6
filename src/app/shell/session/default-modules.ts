import { translatable } from '../../base/basics/translatable';
import { User } from '../../base/server/user';

/** The modules that the app can open at its start; the user record flags the chosen one. */
export const DEFAULT_MODULES = [
  {
    code: 'SA',
    name: 'defaultSales',
    title: translatable('Quote and Sales'),
    explanation: translatable('Create quotes and present them to your customers'),
    icon: 'pricetags-outline',
    flag: 'isDefaultSales',
    address: '/tabs',
  },
  {
    code: 'TS',
    name: 'defaultTimesheet',
    title: translatable('Timesheet'),
    explanation: translatable('Record and manage your worked hours on the go'),
    icon: 'time-outline',
    flag: 'isDefaultTimesheet',
    address: '/timesheet-tabs',
  },
  {
    code: 'SE',
    name: 'defaultService',
    title: translatable('Service'),
    explanation: translatable('Read and record your job information while you work'),
    icon: 'construct-outline',
    flag: 'isDefaultService',
    address: '/service-tabs',
  },
  {
    code: 'ST',
    name: 'defaultStock',
    title: translatable('Stock'),
    explanation: translatable('Create stock purchase orders'),
    icon: 'cube-outline',
    flag: 'isDefaultStock',
    address: '/stock-po-list',
  },
] as const;

export type ModuleEntry = (typeof DEFAULT_MODULES)[number];

/** What the user record holds when this module is the chosen one. */
export const asDefault = ({ name, flag }: ModuleEntry): Partial<User> => ({
  ...Object.fromEntries(DEFAULT_MODULES.map(module => [module.flag, module.flag === flag])),
  defaultModule: name,
});
