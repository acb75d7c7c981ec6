/*
 * Finds a project in the app's own tables and navigates to a page with it, all inside the browser.
 */
import type { Page } from '@playwright/test';

/** Opens a page about a job or quote that is on the phone, as its card does. */
export const openProjectPage = (page: Page, address: string, projectId: number, params: object = {}): Promise<void> =>
  page.evaluate(
    async ([path, tarVEXId, more]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      const tables = [...app.logoutService.messageSender.apiMessageDbService.localStore.tables];
      const find = (key: string) =>
        tables.find(({ DB_KEY }) => DB_KEY === key).get({ filters: { tarVEXId }, returnFirst: true });
      // A quote is looked up only when no job has this id.
      const projectInfo = (await find('Jobs-TimeSheet')) ?? (await find('Quotes-TimeSheet'));
      const { navParamsService, navController } = app.moduleNavigation;
      // `more` is spread last, so a caller may replace `projectInfo`. The parameters must be set
      // before the navigation starts.
      navParamsService.navParams = { projectInfo, ...more };
      await navController.navigateForward(path);
    },
    [address, projectId, params] as const,
  );
