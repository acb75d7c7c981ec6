import { EMAIL_ADDRESS } from './email-address';

it.each([
  ['ann.lee@acme.com.au', true],
  ["Ann_O'Hara+jobs@Acme-plumbing.AU", true],
  ['"Ann Lee"@acme.com', true],
  ['ann@[192.168.0.1]', true],
  ['ann@[192.168.0]', false],
  ['ann@192.168.0.1', false],
  ['ann@acme', false],
  ['ann@acme.c', false],
  ['ann@acme..com', false],
  ['ann.@acme.com', false],
  ['ann..lee@acme.com', false],
  ['Ann Lee <ann@acme.com>', false],
  ['ann@acme.com,bob@acme.com', false],
  [' ann@acme.com', false],
  ['ann@acme.com ', false],
])('%s is an e-mail address: %s', (text, isAddress) => expect(EMAIL_ADDRESS.test(text)).toBe(isAddress));
