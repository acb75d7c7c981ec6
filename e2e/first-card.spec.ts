import { inDays } from '../dev/tenant/sample/company.ts';
import { test } from './support/app.ts';
import { harbourCafe } from './support/harbour-cafe.ts';

const SLOWED = 4;
const STARTS = 30;

const cafe = harbourCafe();
const [job] = cafe.jobs;
const [visit] = cafe.schedules;

/** A busy company: beside the technician's own day, the phone holds 2,000 jobs and 3,000 visits of others. */
const company = {
  ...cafe,
  jobs: [
    ...cafe.jobs,
    ...Array.from({ length: 2000 }, (_, n) => ({ ...job, Id: 20_000 + n, DueDate: inDays(200), Technician: 3 })),
  ],
  schedules: [
    ...cafe.schedules,
    ...Array.from({ length: 3000 }, (_, n) => {
      const Date = inDays((n % 60) - 30 || 30);
      const Blocks = visit.Blocks.map(block => ({ ...block, StartTime: `${Date} 09:00`, EndTime: `${Date} 10:00` }));
      return { ...visit, Id: 50_000 + n, Date, ProjectId: 20_000 + (n % 2000), Blocks };
    }),
  ],
};

test('how long it takes from the icon to the first card', async ({ page, phone, openApp, openAtWork }) => {
  test.setTimeout(600_000);
  await openAtWork('Service', company);
  await phone.set({ online: false });
  // The page itself reports when the card shows, because asking it during the start would slow it down.
  await page.addInitScript(() => {
    const look = () => {
      if (!document.querySelector('agenda-card .work')) return requestAnimationFrame(look);
      return requestAnimationFrame(() => setTimeout(() => console.log('first card', performance.now())));
    };
    look();
  });
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });

  const times: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    const isShown = page.waitForEvent('console', message => message.text().startsWith('first card'));
    await openApp();
    times.push(Number((await isShown).text().split(' ').at(-1)));
    await page.waitForTimeout(500);
  }
  times.sort((a, b) => a - b);
  const [fastest, median] = [times[0], times[STARTS / 2]].map(Math.round);
  console.log(`From the icon to the first card: ${median} ms in the middle of ${STARTS} starts, ${fastest} ms at best`);
});
