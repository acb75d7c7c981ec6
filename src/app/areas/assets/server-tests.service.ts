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
  /** Ids of the messages that waited when the server was asked. It serves each of them once. */
  waiting: Set<string>;
  tests: ServerRecord[];
}

/** The tests of a cost centre as the server has them, for what is about to go there. */
@Injectable({ providedIn: 'root' })
export class ServerTestsService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly costCenterAssetsAPIService = inject(CostCenterAssetsAPIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly projectsAPIService = inject(TimesheetProjectsAPIService);
  private readonly userService = inject(UserService);

  private answer?: Answer;

  /** Fails where the server doesn't tell. What passes unseen asks for itself: others go on testing while a queue is sent. */
  async get(message: ApiMessage, options: RequestOptions): Promise<ServerRecord[]> {
    const { answer } = this;
    const costCentre = costCentreOf(message);
    const time = Date.now();
    const isFresh = answer?.costCentre === costCentre && Math.abs(time - answer.time) < FRESH;
    // What it lacks may have arrived since.
    const isKnown = (asset: object) => answer?.tests.some(test => isSameAsset(test, asset));
    if (isFresh && !isUnseen(message) && assetsOf(message).every(isKnown) && answer.waiting.delete(message.id))
      return answer.tests;
    const waiting = new Set(await this.apiMessageDbService.getUnsentIds());
    waiting.delete(message.id);
    const tests = await this.ask(message, options);
    this.answer = { costCentre, time, waiting, tests };
    return tests;
  }

  /** By assets or, from 19.0 on, by their places on the cost centre, as the message has them. */
  async ask({ entity, entityType }: ApiMessage, options: RequestOptions = SILENT): Promise<ServerRecord[]> {
    const { companyId, projectId, isQuote, assetCostCenterId } = entity!.entityObj;
    const place = [companyId, projectId, isQuote] as const;
    if (entityType === 'assets-test') {
      const records = await this.costCenterAssetsAPIService.getRecords(...place, assetCostCenterId, options);
      return records.map(record => fromServer(CostCenterAsset, record));
    }
    const project = await this.projectsAPIService.getProject(...place, undefined, undefined, options);
    // It has answered, and doesn't tell.
    if (!project) throw { status: 404, message: this.errors.getReason({ status: 0 }) };
    return project.getCostCenterAssets(assetCostCenterId);
  }

  /** What has arrived since counts, too. */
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
