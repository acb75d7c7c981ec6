import type { Page } from '@playwright/test';

/** Opens the card of a scheduled job, as a tap on it in the agenda does. */
export const openCard = (page: Page, jobId: number): Promise<void> =>
  page.evaluate(async id => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const tables = [...app.logoutService.messageSender.apiMessageDbService.localStore.tables];
    const find = async (key: string, filters: object) =>
      tables.find(({ DB_KEY }) => DB_KEY === key).get({ filters, returnFirst: true });
    const projectInfo = await find('Jobs-TimeSheet', { tarVEXId: id });
    const today = new Date();
    const date = [today.getFullYear(), today.getMonth() + 1, today.getDate()]
      .map(part => String(part).padStart(2, '0'))
      .join('-');
    const schedule = await find('Schedules-TimeSheet', { projectId: id, date });
    const { navParamsService, navController } = app.moduleNavigation;
    navParamsService.navParams = {
      ...{ projectInfo, schedule, currentDate: date },
      scheduleBlockId: schedule.scheduleBlocks[0]?.id,
    };
    await navController.navigateForward(`/service-job-cards/${schedule.associatedId}`);
  }, jobId);
