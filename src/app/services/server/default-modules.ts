import { translatable } from '../shell/translatable';
import { User } from './user';

/** The modules that the app can open at its start; the user record flags the chosen one. */
export const DEFAULT_MODULES = [
  {
    code: 'SA',
    name: 'defaultSales',
    title: translatable('Quote and Sales'),
    flag: 'isDefaultSales',
    address: '/tabs',
    recordsTime: false,
  },
  {
    code: 'TS',
    name: 'defaultTimesheet',
    title: translatable('Timesheet'),
    flag: 'isDefaultTimesheet',
    address: '/timesheet-tabs',
    recordsTime: true,
  },
  {
    code: 'SE',
    name: 'defaultService',
    title: translatable('Service'),
    flag: 'isDefaultService',
    address: '/service-tabs',
    recordsTime: true,
  },
  {
    code: 'ST',
    name: 'defaultStock',
    title: translatable('Stock'),
    flag: 'isDefaultStock',
    address: '/stock-po-list',
    recordsTime: false,
  },
] as const;

/** What the user record holds when this module is the chosen one. */
export const asDefault = ({ name, flag }: (typeof DEFAULT_MODULES)[number]): Partial<User> => ({
  ...Object.fromEntries(DEFAULT_MODULES.map(module => [module.flag, module.flag === flag])),
  defaultModule: name,
});
