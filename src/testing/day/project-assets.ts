import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { listParts } from '../../../dev/tenant/service-project';
import type { Tenant } from '../../../dev/tenant/tenant';
import { isTested } from '../../app/areas/assets/asset-test';
import { AssetType } from '../../app/areas/assets/asset-type';
import { EditedAsset } from '../../app/areas/assets/asset.service';
import { ListedAssets, ListedAssetsService } from '../../app/areas/assets/listed-assets.service';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { fromServer } from '../../app/base/store/from-server';
import { AgendaRefreshService } from '../../app/shell/download/agenda-refresh.service';
import { Deeds, TODAY, deed, isAsking } from './deeds';

const JOB = 1008;
const COST_CENTRE = 10081;
const COLLEAGUE = 99;
const UNKNOWN = -2;

const aValve = fc.nat(1);

/**
 * Tests of assets that are stored in the record of their job, as with servers before 19.0. `Assets` says why some
 * results count as unknown.
 */
export class ProjectAssets implements Deeds {
  private readonly valves: { id: number; testResult: number; tester?: 'technician' | 'colleague' }[] = [];
  private office!: Tenant;

  readonly all = {
    'test valve': deed([aValve, fc.constantFrom(0, 1)], async (which, testResult) => {
      const valve = this.valves[which];
      // The page shows what a colleague has found, and lets nobody change it.
      if (valve.tester !== 'colleague' && (await this.test(which, { testResult })))
        Object.assign(valve, { testResult, tester: 'technician' });
    }),
    'note on valve': deed([aValve], async which => {
      const valve = this.valves[which];
      const job = await TestBed.inject(JobsService).getBytarVEXId(JOB);
      // After an expired session, the phone may not show the technician's own result for a while. A note typed then
      // would take that result back, so he types none.
      if (valve.tester === 'technician') return;
      if (isTested(job!.getCostCenterAssets(COST_CENTRE)[which]?.testResult)) return;
      if (!valve.tester) valve.testResult = UNKNOWN;
      await this.test(which, { testResult: null, notes: 'Room locked' });
    }),
    'colleague fails valve': deed([aValve], async which => {
      const valve = this.valves[which];
      if (valve.tester || isAsking()) return;
      const { departmentAssets, jobs } = this.office.state;
      const place = departmentAssets.find(({ AssetID }) => AssetID === valve.id)!;
      this.office.save(departmentAssets, { ...place, TestResult: 0, TestedEmployeeID: COLLEAGUE });
      const job = jobs.find(({ Id }) => Id === JOB)!;
      listParts(this.office.state, job);
      this.office.save(jobs, job);
      if (valve.testResult !== UNKNOWN) valve.testResult = 0;
      valve.tester = 'colleague';
    }),
    'pass all valves': deed([], () =>
      this.visit(async job => {
        const assets = TestBed.inject(ListedAssetsService);
        const listed: ListedAssets = {};
        const types = this.office.state.assetTypes.map(type => fromServer(AssetType, type));
        await assets.loadLocationAssets(listed, job, types);
        if (!(await assets.passUntested(listed.assets!, job, COST_CENTRE))) return;
        for (const valve of this.valves) if (valve.testResult === -1) valve.testResult = 1;
      }),
    ),
  };

  plan({ departmentAssets, jobs }: State, office: Tenant): void {
    this.office = office;
    for (const place of departmentAssets.filter(({ DepartmentId }) => DepartmentId === COST_CENTRE)) {
      for (const reading of place['TestReadings']) reading.value = '45';
      this.valves.push({ id: place['AssetID'], testResult: -1 });
    }
    listParts(
      office.state,
      jobs.find(({ Id }) => Id === JOB)!,
    );
  }

  private test(which: number, test: Partial<EditedAsset>): Promise<boolean> {
    return this.visit(async job => {
      const entry = job.getCostCenterAssets(COST_CENTRE)[which];
      const tested = { ...entry, ...test, testedEmployeeID: -1, hasEdit: true, date: TODAY };
      return !!entry && TestBed.inject(ListedAssetsService).save(tested, job, COST_CENTRE, { shown: { ...entry } });
    });
  }

  private async visit<T>(work: (job: NonNullable<JobsService['projectInfo']>) => Promise<T>): Promise<T> {
    const refresh = TestBed.inject(AgendaRefreshService);
    const jobs = TestBed.inject(JobsService);
    refresh.isAnyJobCardOpened = true;
    try {
      jobs.projectInfo = await jobs.getBytarVEXId(JOB);
      return await work(jobs.projectInfo!);
    } finally {
      jobs.projectInfo = undefined;
      refresh.isAnyJobCardOpened = false;
    }
  }

  async check({ departmentAssets }: State): Promise<void> {
    const there = departmentAssets.filter(({ DepartmentId }) => DepartmentId === COST_CENTRE);
    const resultOf = ({ AssetID, TestResult }: ServerRecord) =>
      this.valves.some(({ id, testResult }) => id === AssetID && testResult === UNKNOWN) ? UNKNOWN : (TestResult ?? -1);
    expect(there.map(place => [place.AssetID, resultOf(place)])).toEqual(
      this.valves.map(({ id, testResult }) => [id, testResult]),
    );
    const here = (await TestBed.inject(JobsService).getBytarVEXId(JOB))!.getCostCenterAssets(COST_CENTRE);
    expect(here.map(({ tarVEXId, testResult }) => [tarVEXId, testResult ?? -1])).toEqual(
      there.map(({ AssetID, TestResult }) => [AssetID, TestResult ?? -1]),
    );
  }
}
