import { ProjectCostCenter } from '../../areas/projects/project-cost-center';
import { ProjectTS } from '../../areas/projects/project-ts';
import { LabourPlace } from '../../areas/stock/labor-api.service';
import { NavParamsService } from '../../base/basics/nav-params.service';

/** The cost centre whose labour the pages were opened for. */
export function labourPlace(navParamsService: NavParamsService): LabourPlace {
  const { companyId, isQuote, tarVEXId: projectId } = navParamsService.get<ProjectTS>('projectInfo');
  const { sectionId, tarVEXId } = navParamsService.get<ProjectCostCenter>('selectedCostCentre');
  return {
    companyID: companyId!,
    projectId: projectId!,
    sectionID: sectionId,
    costcenterID: tarVEXId,
    isQuote,
    isInvoicing: !!navParamsService.get('isInvoicing', false),
    isAutoCalculateLabour: navParamsService.get<boolean>('isAutoCalcLabour'),
  };
}
