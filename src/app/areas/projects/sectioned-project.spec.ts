import { fromServer } from '../../base/store/from-server';
import { MobileStatusLog } from './mobile-status-log';
import { ProjectAsset } from './project-asset';
import { SectionedProject } from './sectioned-project';

const SECTIONS = {
  12: {
    SectionName: 'Roof',
    IsSectionVariational: true,
    Departments: {
      40: { DepartmentName: 'Gutters' },
      7: {
        DepartmentName: 'Tiles',
        DepartmentNotes: 'Replace ten',
        Notes: 'Mind the skylight',
        LabourTaxRateID: 0,
        AlreadyInvoiced: 0,
        Materials: [{ ItemID: 5, Required: '3', preBuildQTY: 1 }],
        MobileStatusLogs: [
          { StatusID: 2, JobcardDate: '2024-03-05' },
          { StatusID: 3, JobcardDate: '2024-03-05' },
        ],
        Assets: [{ Id: 55, TestResult: -1 }],
      },
    },
  },
  3: {
    SectionName: 'Plans',
    Departments: {
      9: { DepartmentName: 'Silver', IsMembership: true },
      10: { DepartmentName: 'Gold', IsMembership: true, Totals: { totals: 90, totalInc: 99 } },
    },
  },
};

const project = (record = {}) => fromServer(SectionedProject, { CompanyId: 4, Sections: SECTIONS, ...record });
const onlyOne = (departments: object = { 7: { DepartmentName: 'Tiles', DepartmentNotes: 'Replace ten' } }) =>
  project({ Sections: { 3: { Departments: departments } } });

describe('sections from the server', () => {
  it('come by ascending id, and so do their cost centres, without the memberships', () => {
    const job = project();
    expect(job.getSections().map(({ tarVEXId }) => tarVEXId)).toEqual([3, 12]);
    expect(job.getCostcentersIDs()).toEqual([7, 40]);
    expect(job.getMembershipDetails()).toMatchObject({ tarVEXId: 10, name: 'Gold', discount: 99, total: 90 });
    job.setSections({ 3: { Departments: { 9: { IsMembership: true } } } });
    expect(job.getMembershipDetails()).toMatchObject({ discount: 0, total: undefined });
    job.setSections(null);
    expect([job.sections, job.projectMembership]).toEqual([[], undefined]);
  });

  it('are numbered by position if the server sends lists', () => {
    const job = project({ Sections: [{ SectionName: 'A', Departments: [{ DepartmentName: 'x' }, {}] }] });
    expect(job.sections).toMatchObject([{ tarVEXId: 0, costCenters: [{ tarVEXId: 0, name: 'x' }, { tarVEXId: 1 }] }]);
  });

  it('hold what a technician works with', () => {
    expect(project().getCostCenterById(7)).toMatchObject({
      notes: 'Replace ten',
      departmentNotes: 'Mind the skylight',
      sectionId: 12,
      sectionName: 'Roof',
      purchaseOrders: [],
      materials: [{ tarVEXId: 5, required: 3, preBuildQty: 1, nonBillableQty: null }],
      mobileStatusLogs: [{ statusId: 2, costCenterId: 7, companyId: 4 }, { statusId: 3 }],
      assets: [{ tarVEXId: 55, costcenterId: 7, hasEdit: false }],
      labourTaxRateID: -1,
      isLocked: false,
      alreadyInvoiced: null,
    });
    const costCenter = project({ IsQuote: true }).getCostCenterById(7);
    expect(costCenter).toMatchObject({ materials: [], stockMaterials: [{ ItemID: 5 }] });
  });
});

describe('a cost centre', () => {
  it('is found by its id, also as text, or as the only one', () => {
    expect(project().getCostCenterName('40')).toBe('Gutters');
    expect(project().getCostCenterName(undefined, true)).toBeNull();
    expect(onlyOne().getCostCenterName(undefined, true)).toBe('Tiles');
    expect(onlyOne().getCostCenterName()).toBeNull();
    expect(onlyOne().getCostCenterNote()).toBe('Replace ten');
    expect(project().getSectionName(40)).toBe('Roof');
  });

  it('has the last mobile status of a day', () => {
    const job = project();
    expect(job.getMobileStatusId(7, '2024-03-05')).toBe(3);
    expect(job.getMobileStatusId(7, '2024-03-06')).toBeNull();
    // The second was set without a signal, and reached the server last.
    for (const [StatusID, time] of Object.entries({ 7: '09:00:00', 8: '15:00:00', 9: '12:00:00' }))
      job.addMobileStatusLog(
        40,
        fromServer(MobileStatusLog, { StatusID, JobcardDate: '2024-03-06', Timestamp: `2024-03-06 ${time}` }),
      );
    expect(job.getMobileStatusId(40, '2024-03-06')).toBe('8');
  });
});

describe('the assets of a cost centre', () => {
  it('get the result of their own test alone, new ones by their local id', () => {
    const job = project();
    const added = (id: string) => ({ id, tarVEXId: 0, testResult: null, hasEdit: false }) as ProjectAsset;
    job.getCostCenterAssets(7).push(added('pump'), added('valve'));
    job.passProjectAsset(56, 7);
    job.passProjectAsset(0, 7);
    expect(job.isProjectAssetsChanged()).toBe(false);

    job.passProjectAsset('pump', 7);
    job.failProjectAsset(55, 7);
    expect(job.getProjectAssets().map(({ testResult }) => testResult)).toEqual([0, 1, null]);
    expect(job.getCostCenterModifiedAssets(7)).toHaveLength(2);
    expect(job.getAssetIds()).toEqual({ assetTarvexIds: [55], assetIds: ['pump', 'valve'] });

    job.untestProjectAsset('pump', 7);
    job.resetProjectAssetStatus();
    expect(job.getProjectAssets()[1]).toMatchObject({ testResult: null, hasEdit: false });
  });
});
