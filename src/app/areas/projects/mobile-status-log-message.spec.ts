import { MobileStatusLog } from './mobile-status-log';
import { MobileStatusLogPostMessage } from './mobile-status-log-message';

const logOf = (costCenterId: number, isQuote = false) =>
  new MobileStatusLogPostMessage(null, {
    entityObj: Object.assign(new MobileStatusLog(), { costCenterId, isQuote }),
  });

it.each([
  ['of its cost centre', logOf(41), true],
  ['of its cost centre that the server has refused', Object.assign(logOf(41), { isRefused: true }), false],
  ['of another cost centre', logOf(42), false],
  ['of a quote', logOf(41, true), false],
])('a status waits for an earlier one %s: $2', (_, earlier, waits) => expect(logOf(41).follows(earlier)).toBe(waits));
