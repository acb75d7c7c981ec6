import { expect, test } from './support/app.ts';
import { button, field } from './support/login.ts';

test('a request for support that the server refuses stays as it was typed, and is sent again', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await openAtWork();
  await page.locator('ion-menu-button:visible').click();
  await page.getByText('Contact support').click();

  const send = button(page, 'Send');
  await expect(send).toBeDisabled();
  await field(page, 'Subject').fill('The camera stays dark');
  await field(page, 'Description').fill('Since this morning.');
  await field(page, 'Phone').fill('0400 111 222');

  await tenant.answer({ path: 'contactSupport', body: { success: false, message: 'Mailbox full' } });
  await send.click();
  const problem = page.getByText('There was a problem sending your request. Error: Mailbox full');
  await expect(problem).toBeVisible();
  await page.waitForTimeout(2500);
  await expect(problem).toBeVisible();
  await button(page, 'Close').click();
  await expect(problem).toBeHidden();

  // On a tablet, the message doesn't cover the button "Send".
  await page.setViewportSize({ width: 1024, height: 768 });
  await tenant.answer({ path: 'contactSupport', body: { success: false, message: 'Mailbox full' } });
  await send.click();
  await expect(problem).toBeVisible();
  await page.getByText('Attach log information').click();
  await send.click();
  await expect(page.getByText('Your request has been submitted successfully.')).toBeVisible();
  await expect(problem).toBeHidden();
  await expect(field(page, 'Subject')).toHaveValue('');
  const [first, , second] = await tenant.requests({ path: 'companies/0/contactSupport' });
  const typed = {
    Subject: 'The camera stays dark',
    Description: 'Since this morning.',
    FullName: 'Sam Taylor',
    Email: 'sam@riverbend.example',
    Phone: '0400 111 222',
    BuildURL: `${tenant.name}.localhost`,
    DeviceInfo: JSON.stringify({
      platform: 'Android',
      device: 'Google Pixel',
      osVersion: '16',
      appVersion: '11.0.0',
      appInstallId: 'com.tarvex.mobile',
      appName: 'Tarvex Mobile',
    }),
  };
  expect(first).toMatchObject({ method: 'POST', query: { module: 'CM' }, body: { ...typed, Log: '' } });
  expect(second.body).toEqual({ ...typed, Log: expect.stringContaining('File logger initialised') });

  // An answer gets lost, but support still gets the request only once.
  await field(page, 'Subject').fill('The camera stays dark again');
  await field(page, 'Description').fill('Since noon.');
  await tenant.answer({ path: 'contactSupport', drop: 'after' });
  await send.click();
  await expect(page.getByText('There was a problem sending your request.')).toBeVisible();
  await send.click();
  await expect(field(page, 'Subject')).toHaveValue('');
  expect((await tenant.state()).supportRequests).toHaveLength(2);
});
