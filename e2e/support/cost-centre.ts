import type { Page } from '@playwright/test';

/** Opens a cost centre of a job or quote that is on the phone, as its card does; without one, a new one in the section. */
export const openCostCentre = (page: Page, projectId: number, costCentreId?: number, params: object = {}) =>
  page.evaluate(
    async ([tarVEXId, id, more]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      const tables = [...app.logoutService.messageSender.apiMessageDbService.localStore.tables];
      const find = (key: string) =>
        tables.find(({ DB_KEY }) => DB_KEY === key).get({ filters: { tarVEXId }, returnFirst: true });
      const projectInfo = (await find('Jobs-TimeSheet')) ?? (await find('Quotes-TimeSheet'));
      const selectedCostCentre = projectInfo.getCostCenterById(id);
      const selectedSection = projectInfo.getSectionData(selectedCostCentre?.sectionId) ?? projectInfo.sections[0];
      const { navParamsService, navController } = app.moduleNavigation;
      navParamsService.navParams = { projectInfo, selectedSection, selectedCostCentre, ...more };
      await navController.navigateForward('/cost-centre-tabs');
    },
    [projectId, costCentreId, params] as const,
  );
