import { linkAddress } from './link-address';

it.each([
  ['https://example.com/a?b', 'https://example.com/a?b'],
  ['www.example.com/a', 'https://www.example.com/a'],
  ['//example.com', 'https://example.com'],
  ['tel:555', 'tel:555'],
  ['example.com/a', null],
  ['/timesheet-tabs', null],
  ['#top', null],
  ['', null],
  [location.origin, null],
  [`${location.origin}/login`, null],
  [`${location.origin}.example.com/a`, `${location.origin}.example.com/a`],
])('the link "%s" of a note leads to %s', (href, address) => expect(linkAddress(href)).toBe(address));
