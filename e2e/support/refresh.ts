import type { Page } from '@playwright/test';

/** Refreshes the app's data, as pulling down the service agenda does. */
export const refresh = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { assignedDataService, loadingService } = await app.logoutService.loginService();
    await assignedDataService.downloadAssignedData(true, 'Service').finally(() => loadingService.dismiss());
  });
