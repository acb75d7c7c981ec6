import { expect, type Page } from '@playwright/test';

/**
 * Opens the settings by a tap that comes while the menu is still opening. If the menu then stayed open, no tap would
 * reach the page.
 */
export async function openSettings(page: Page): Promise<void> {
  const settings = page.locator('ion-menu ion-item').filter({ hasText: 'Settings' });
  await page.locator('ion-menu-button:visible').click();
  await settings.waitFor();
  await settings.dispatchEvent('click');
  await expect(page).toHaveURL(/Settings$/);
}

/** Opens a page of the running app, with what the page before it would hand over. */
export const showPage = (page: Page, address: string, params?: object) =>
  page.evaluate(
    ([path, navParams]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      if (navParams) app.moduleNavigation.navParamsService.navParams = navParams;
      history.pushState(null, '', path);
      dispatchEvent(new PopStateEvent('popstate'));
    },
    [address, params] as const,
  );
