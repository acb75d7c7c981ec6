import { inflateSync } from 'node:zlib';
import { expect, test } from './support/app.ts';
import { button, startWork } from './support/login.ts';

/** Puts the keys for analytics and crash reports into a script of the app, because the development build has none. */
const withKeys = (script: string) => script.replace(/_API_KEY:\s*(""|``)/g, '_API_KEY: "key"');

test.beforeEach(async ({ page }) => {
  await page.route(/\.js$/, async route => {
    const response = await route.fetch();
    const body = withKeys(await response.text());
    await route.fulfill({ response, body });
  });
});

test('analytics hold up no login, and learn who works for which company', async ({ page, tenant, openApp }) => {
  const scripts: string[] = [];
  page.on('request', request => request.resourceType() === 'script' && scripts.push(new URL(request.url()).host));
  const settings = /config\.json/;
  await page.route(settings, () => {});
  const unanswered = page.waitForRequest(settings);
  await openApp();
  await startWork(page, tenant);
  await unanswered;

  const events: any[] = [];
  await page.unroute(settings);
  await page.route(settings, route => route.fulfill({ json: {} }));
  await page.route(/ptm\.gif/, route => {
    const data = new URL(route.request().url()).searchParams.get('jzb')!;
    events.push(...JSON.parse(inflateSync(Buffer.from(data, 'base64url')).toString()));
    return route.fulfill({ path: 'src/assets/icon/mark.svg' });
  });
  await openApp();
  await expect
    .poll(() => events.find(({ type }) => type === 'meta')?.props)
    .toMatchObject({
      account: { id: '001-RIVERBEND' },
      visitor: { id: `${tenant.name}.localhost-21` },
    });
  expect(new Set(scripts).size).toBe(1);
});

test('a crash is reported with what the page worked on, but no signature', async ({ page, tenant, openAtWork }) => {
  await page.route(/pendo/, route => route.abort());
  await openAtWork();
  await page.locator('ion-menu-button:visible').click();
  await page.evaluate(() => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    app.moduleNavigation.navParamsService.navParams = {
      currentDate: '2026-03-02',
      schedule: { id: 7, materialUsed: [1], techSignature: 'data:image/png;base64,AAAA' },
    };
    app.openHelpGuide = () => {
      const error = new TypeError('Broken');
      error.stack = 'TypeError: Broken\n    at help (capacitor://localhost/main.js:1:2)';
      throw error;
    };
  });
  let report: any;
  await page.route(/api\.raygun/, route => {
    report = route.request().postDataJSON();
    return route.fulfill({ status: 202 });
  });
  await page.getByText('Help guide').click();
  await expect
    .poll(() => report?.Details)
    .toMatchObject({
      Error: { Message: 'Broken', StackTrace: [{ FileName: 'http://localhost/main.js' }] },
      Version: '11.0.0',
      UserCustomData: {
        deviceInfo: { device: 'Google Pixel', buildURL: `${tenant.name}.localhost` },
        navParams: {
          currentDate: '2026-03-02',
          schedule: { id: 7, materialUsed: 'Object removed', techSignature: '…' },
          projectInfo: 'undefined',
        },
      },
    });
});

test('an error that repeats is reported once, and an error without a stack is reported with its message', async ({
  page,
  openApp,
}) => {
  const messages: string[] = [];
  await page.route(/api\.raygun/, route => {
    messages.push(route.request().postDataJSON().Details.Error.Message);
    return route.fulfill({ status: 202 });
  });
  await openApp();
  const link = button(page, 'Forgotten password?');
  await link.waitFor();
  await page.evaluate(() => {
    const broken = new Error('Broken');
    const thrown = [broken, broken, { status: 404, message: 'Not found' }, undefined];
    (window as any).ng.getComponent(document.querySelector('page-login')).presentModal = () => {
      throw thrown.shift();
    };
  });
  for (let taps = 0; taps < 4; taps++) await link.click();
  await expect.poll(() => messages).toEqual(['Broken', 'Not found', 'Thrown: undefined']);
});

test('an app that fails to start tells why', async ({ page, openApp }) => {
  await page.route(/main\.js$/, async route => {
    const response = await route.fetch();
    const body = withKeys(await response.text()).replace('this.startUpService.run()', 'this.missing.run()');
    await route.fulfill({ response, body });
  });
  const report = page.waitForRequest(/api\.raygun/);
  await page.route(/api\.raygun/, route => route.fulfill({ status: 202 }));
  await openApp();
  expect((await report).postDataJSON().Details).toMatchObject({
    Error: { ClassName: 'TypeError' },
    UserCustomData: { deviceInfo: { device: 'Google Pixel', buildURL: 'NO_USER_INFO' } },
  });
});
