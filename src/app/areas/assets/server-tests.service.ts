import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { RequestOptions, SILENT } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetProjectsAPIService } from '../projects/timesheet-projects-api.service';
import { assetsOf, isSameAsset, isUnseen } from './asset-results';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsAPIService } from './costcenter-assets-api.service';
import { testOf } from './test-check';

/** How long an answer counts, in milliseconds. */
const FRESH = 60_000;

interface Answer {
  costCentre: string;
  time: number;
  /**
   * The ids of the messages that waited when the server was asked. Each may use the answer once: another attempt asks
   * anew.
   */
  waiting: Set<string>;
  tests: ServerRecord[];
}

/** Asks the server for its tests on a cost centre before new ones are sent there. */
@Injectable({ providedIn: 'root' })
export class ServerTestsService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly costCenterAssetsAPIService = inject(CostCenterAssetsAPIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly projectsAPIService = inject(TimesheetProjectsAPIService);
  private readonly userService = inject(UserService);

  private answer?: Answer;

  /**
   * The server's tests for a message that is about to go out. Messages that wait together share one answer. One that
   * passes assets unseen asks anew, because others go on testing meanwhile.
   */
  async get(message: ApiMessage, options: RequestOptions): Promise<ServerRecord[]> {
    const { answer } = this;
    const costCentre = costCentreOf(message);
    const time = Date.now();
    const isFresh = answer?.costCentre === costCentre && Math.abs(time - answer.time) < FRESH;
    // If the answer lacks an asset, the server is asked again, because the asset may have arrived there since.
    const isKnown = (asset: object) => answer?.tests.some(test => isSameAsset(test, asset));
    if (isFresh && !isUnseen(message) && assetsOf(message).every(isKnown) && answer.waiting.delete(message.id))
      return answer.tests;
    const waiting = new Set(await this.apiMessageDbService.getUnsentIds());
    waiting.delete(message.id);
    const tests = await this.ask(message, options);
    this.answer = { costCentre, time, waiting, tests };
    return tests;
  }

  /** The server's tests on the cost centre of a message, each with the id that the message uses. */
  async ask({ entity, entityType }: ApiMessage, options: RequestOptions = SILENT): Promise<ServerRecord[]> {
    const { companyId, projectId, isQuote, assetCostCenterId } = entity!.entityObj;
    const place = [companyId, projectId, isQuote] as const;
    if (entityType === 'assets-test') {
      const records = await this.costCenterAssetsAPIService.getRecords(...place, assetCostCenterId, options);
      return records.map(record => fromServer(CostCenterAsset, record));
    }
    const project = await this.projectsAPIService.getProject(...place, undefined, undefined, options);
    // The server has answered, but without the project. The status keeps this from counting as a lost connection.
    if (!project) throw { status: 404, message: this.errors.getReason({ status: 0 }) };
    return project.getCostCenterAssets(assetCostCenterId);
  }

  /** Adds the tests that the server has just accepted to its last answer, which the next messages may use as well. */
  async learn(message: ApiMessage): Promise<void> {
    const { answer } = this;
    if (answer?.costCentre !== costCentreOf(message)) return;
    const testedEmployeeID = await this.userService.getEmployeeId();
    for (const asset of assetsOf(message)) {
      const test = answer.tests.find(other => isSameAsset(other, asset));
      if (test) Object.assign(test, testOf(asset), { testedEmployeeID });
    }
  }
}

const costCentreOf = ({ entity, entityType }: ApiMessage) => {
  const { companyId, projectId, isQuote, assetCostCenterId } = entity!.entityObj;
  return [entityType, companyId, projectId, isQuote, assetCostCenterId].join();
};
