import { PRIYA, SAM, type COST_CENTRES } from './company.ts';

export interface Work {
  id: number;
  /** The place of the customer in the sample's list, from 0. His site has the same place in the list of sites. */
  customer: number;
  title: string;
  notes: string;
  costCentres: (keyof typeof COST_CENTRES)[];
  /** The ids of the technicians. Sam alone if it is left out. */
  technicians?: number[];
  /** The day of the work, in days from today. */
  day: number;
  /** The booked hours of that day, such as 7.5 for half past seven. Work that is only assigned has none. */
  from?: number;
  to?: number;
}

/** A week of work around today, most of it booked for the plumber. */
export const JOBS: Work[] = [
  {
    id: 1001,
    customer: 3,
    title: 'Blocked kitchen drain',
    notes: 'Sink drains slowly, smells.',
    costCentres: ['drainage'],
    day: -3,
    from: 8,
    to: 10,
  },
  {
    id: 1002,
    customer: 6,
    title: 'Grease trap inlet',
    notes: 'Replace the cracked inlet pipe.',
    costCentres: ['drainage'],
    day: -2,
    from: 7,
    to: 10.5,
  },
  {
    id: 1003,
    customer: 10,
    title: 'Gas line to new boiler',
    notes: 'Run 32 mm copper from the meter, pressure test.',
    costCentres: ['gas'],
    day: -1,
    from: 7,
    to: 15,
  },
  {
    id: 1004,
    customer: 0,
    title: 'Hot water system leaking',
    notes: 'Water under the tank in the laundry. Check the relief valve first.',
    costCentres: ['hotWater'],
    day: 0,
    from: 7.5,
    to: 9.5,
  },
  {
    id: 1005,
    customer: 7,
    title: 'Basement pump and backflow test',
    notes: 'Sump pump trips. Test both backflow valves while there.',
    costCentres: ['drainage', 'maintenance'],
    day: 0,
    from: 10,
    to: 12.5,
  },
  {
    id: 1006,
    customer: 4,
    title: 'Dripping taps in bathroom',
    notes: 'Basin and shower. Customer wants a price for new mixers.',
    costCentres: ['maintenance'],
    technicians: [SAM, PRIYA],
    day: 0,
    from: 13.5,
    to: 15,
  },
  {
    id: 1007,
    customer: 8,
    title: 'Toilet cistern keeps running',
    notes: 'Children’s bathroom, two cisterns.',
    costCentres: ['maintenance'],
    day: 0,
  },
  {
    id: 1008,
    customer: 11,
    title: 'Thermostatic mixing valves, yearly test',
    notes: 'Twelve valves, level 1 and 2. Record every temperature.',
    costCentres: ['hotWater'],
    day: 1,
    from: 9,
    to: 14,
  },
  {
    id: 1009,
    customer: 1,
    title: 'Bathroom renovation, rough-in',
    notes: 'Move the waste and the water points as on the drawing.',
    costCentres: ['maintenance', 'drainage'],
    day: 2,
    from: 7,
    to: 15,
  },
  {
    id: 1010,
    customer: 5,
    title: 'Outdoor shower',
    notes: 'Cold water only, behind the garage.',
    costCentres: ['maintenance'],
    day: 3,
    from: 8,
    to: 11,
  },
  {
    id: 1011,
    customer: 2,
    title: 'Gutter downpipe blocked',
    notes: 'Overflows at the back door when it rains.',
    costCentres: ['drainage'],
    technicians: [PRIYA],
    day: 0,
    from: 10,
    to: 12,
  },
];

export const QUOTES: Work[] = [
  {
    id: 2001,
    customer: 2,
    title: 'Heat pump hot water',
    notes: 'Replace the electric tank. Check space and drainage on the balcony.',
    costCentres: ['hotWater'],
    day: 0,
    from: 15.5,
    to: 16.5,
  },
  {
    id: 2002,
    customer: 9,
    title: 'Guest bathrooms, four mixers',
    notes: 'Price for supply and fit.',
    costCentres: ['maintenance'],
    day: 2,
  },
  {
    id: 2003,
    customer: 6,
    title: 'Second gas burner',
    notes: 'Is the meter large enough?',
    costCentres: ['gas'],
    day: 3,
    from: 12,
    to: 13,
  },
];
