import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { ApiMessage } from '../../base/queue/api-message';
import { isUnanswered, mayTellLater } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import {
  MessageHandler,
  MessageHandlersService,
  NOTHING_TO_SEND,
  UndecidedError,
} from '../../base/queue/message-handlers.service';
import { FormattedError, RequestOptions } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { TEST_PASSED } from '../projects/test-result';
import { AssetMessagesService } from './asset-messages.service';
import { assetsOf, isSameAsset } from './asset-results';
import { unsavedTestsOf } from './asset-test';
import { AssetTypeDBService } from './asset-type-db.service';
import { AssetService } from './asset.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { unsavedTestsIn } from './listed-assets.service';
import { ServerTestsService } from './server-tests.service';
import {
  dependsOnServer,
  describeFailure,
  findHiddenFailure,
  getTypedNote,
  isOutdated,
  mayPass,
  testOf,
  withoutTest,
} from './test-check';

/** Lets no test go out that would hide what somebody else has found meanwhile. */
@Injectable({ providedIn: 'root' })
export class AssetTestMessagesService implements MessageHandler {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly assetMessages = inject(AssetMessagesService);
  private readonly assetService = inject(AssetService);
  private readonly assetTypes = inject(AssetTypeDBService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly places = inject(CostCenterAssetsDBService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly serverTests = inject(ServerTestsService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly userService = inject(UserService);

  constructor() {
    inject(MessageHandlersService).register(['assets', 'assets-test'], this);
  }

  async load(message: ApiMessage, options: RequestOptions): Promise<unknown> {
    const assets = assetsOf(message);
    // By hand, assets are tested one at a time. So if a message with several doesn't say how they were tested, those
    // that passed count as passed unseen.
    if (assets.length > 1)
      for (const asset of assets)
        asset['isUnseen'] ??= !!asset['tarVEXId'] && !asset['addToDep'] && asset['testResult'] === TEST_PASSED;
    if (!assets.some(dependsOnServer)) return undefined;
    const onServer = await this.getServerTests(message, options);
    if (!onServer) return undefined;
    const employeeId = await this.userService.getEmployeeId();
    await this.protectFailures(message, onServer, employeeId);
    const outdated = assets.filter(asset => isOutdated(asset, onServer, employeeId));
    await this.protectNotes(message, outdated, onServer);
    // An outdated test isn't sent. Changed details of the asset still are, together with the server's test.
    for (const asset of outdated) asset['isRepeated'] = !!asset['customFields'];
    for (const asset of assets.filter(({ isRepeated }) => isRepeated)) {
      const test = testOf(onServer.find(other => isSameAsset(other, asset)) ?? withoutTest(asset));
      Object.assign(asset, test, { date: test['projectLastDate'] || asset['date'] });
    }
    const waiting = await this.getWaitingTests(message);
    // An asset that was passed unseen isn't sent if the technician has begun to test it since: he may have found a
    // failure.
    const begun = await this.unsavedInput.getIds();
    const isBegun = (asset: ServerRecord) => unsavedIdsOf(message, asset).some(id => begun.includes(id));
    const sent = assets.filter(asset =>
      asset['isUnseen']
        ? !isBegun(asset) && mayPass(asset, onServer, waiting)
        : asset['isRepeated'] || !outdated.includes(asset),
    );
    await this.show(
      message,
      assets.filter(asset => !sent.includes(asset)),
      onServer,
    );
    message.entity!.entityObj['assets'] = sent;
    message.mapBody();
    return sent.length ? message.body : NOTHING_TO_SEND;
  }

  succeeded(message: ApiMessage): Promise<void> {
    return this.serverTests.learn(message);
  }

  /** The tests in the message are given up. Their assets show as untested until the server says which tests it has. */
  async refused(message: ApiMessage): Promise<void> {
    const assets = assetsOf(message).filter(
      ({ tarVEXId, isRepeated, isOvertaken }) => tarVEXId && !isRepeated && !isOvertaken,
    );
    await this.show(message, assets, assets.map(withoutTest));
    if (assets.length)
      void this.serverTests
        .ask(message)
        .then(onServer => this.show(message, assets, onServer))
        .catch(error => this.logService.err('The tests that were given up are unknown', error));
  }

  /**
   * The server's tests. Undefined if the server doesn't say even at the last try. Tests that were recorded by hand are
   * then sent without a comparison.
   */
  private async getServerTests(message: ApiMessage, options: RequestOptions): Promise<ServerRecord[] | undefined> {
    try {
      return await this.serverTests.get(message, options);
    } catch (error) {
      // Without any answer the message waits, because somebody else may have found the asset unsafe.
      const { status = 500 } = error as Partial<FormattedError>;
      if (isUnanswered(status) || mayTellLater(error, message) || !assetsOf(message).every(isByHand)) throw error;
      return undefined;
    }
  }

  /**
   * Holds back a pass that would hide somebody else's failure. The technician reads about the failure and may send his
   * pass all the same.
   */
  private async protectFailures(message: ApiMessage, onServer: ServerRecord[], employeeId?: number): Promise<void> {
    const assets = assetsOf(message);
    const failures = assets.flatMap(asset => findHiddenFailure(asset, onServer, employeeId) ?? []);
    if (!failures.length) return;
    for (const asset of assets) asset['isFailureKnown'] = true;
    const texts: string[] = [];
    for (const failure of failures) {
      const type = await this.assetTypes.getAssetType(failure['assetTypeID'], message.entity!.companyId);
      texts.push(
        this.translate.instant('Somebody else has failed this asset: {{reason}}. Retry only if your pass is right.', {
          reason: describeFailure(failure, type),
        }),
      );
    }
    throw new UndecidedError(texts.join(' '));
  }

  /** Holds back a note on an asset that somebody else has tested meanwhile, because it doesn't belong to that test. */
  private async protectNotes(message: ApiMessage, outdated: ServerRecord[], onServer: ServerRecord[]): Promise<void> {
    const assets = outdated.filter(getTypedNote);
    if (!assets.length) return;
    for (const asset of assets) asset['isOvertaken'] = true;
    await this.show(message, assets, onServer);
    const texts = assets.map(asset =>
      this.translate.instant(
        'Somebody else has tested this asset meanwhile. That test stays as it is, without your note: {{note}}',
        { note: getTypedNote(asset) },
      ),
    );
    throw new UndecidedError(texts.join(' '));
  }

  /** The tests by hand in the other queued messages about the same assets. */
  private async getWaitingTests(message: ApiMessage): Promise<ServerRecord[]> {
    const queued = await this.apiMessageDbService.get({ filters: { entityType: message.entityType } });
    return queued
      .filter(other => other.id !== message.id && message.isSameRecord(other))
      .flatMap(assetsOf)
      .filter(isByHand);
  }

  /**
   * Stores the tests of some assets as they wait to be sent, or else as the server has them. An asset that the server
   * has taken off the cost centre is removed here, too.
   */
  private async show(message: ApiMessage, assets: ServerRecord[], onServer: ServerRecord[]): Promise<void> {
    if (!assets.length) return;
    // The server's answer may come before the change is stored.
    await this.assetService.allSaved;
    const { projectId, isQuote, assetCostCenterId } = message.entity!.entityObj;
    const tests = [...onServer, ...(await this.getWaitingTests(message))];
    const find = (asset: object) => tests.findLast(other => isSameAsset(other, asset));
    if (message.entityType === 'assets-test') {
      const idsOf = (records: ServerRecord[]) => records.map(({ tarVEXId }) => tarVEXId);
      await this.places.delete({ findIn: { tarVEXId: idsOf(assets.filter(asset => !find(asset))) } });
      await this.places.changeStored({ findIn: { tarVEXId: idsOf(assets) } }, place =>
        Object.assign(place, testOf(find(place)!)),
      );
    } else {
      await this.projectTables.for({ isQuote }).changeAssets(projectId, list => {
        const isMeant = (entry: object) => assets.some(asset => isSameAsset(asset, entry));
        for (const entry of list.filter(one => one.costcenterId === assetCostCenterId && isMeant(one))) {
          const test = find(entry);
          if (test) Object.assign(entry, testOf(test), { isInterrupted: undefined });
          else list.splice(list.indexOf(entry), 1);
        }
      });
    }
    await this.assetMessages.clearDrafts(message, assets);
    this.eventService.publish('EVENT_ASSET_UPDATED');
    this.eventService.publish('EVENT_ASSETS_TAKEN_OVER');
  }
}

/** Whether the technician has recorded the result himself, and no test of somebody else has replaced it. */
const isByHand = ({ isUnseen, isRepeated, isOvertaken }: ServerRecord): boolean =>
  !isUnseen && !isRepeated && !isOvertaken;

function unsavedIdsOf({ entity, entityType }: ApiMessage, { tarVEXId, id }: ServerRecord): string[] {
  const { projectId, isQuote, assetCostCenterId: costcenterId } = entity!.entityObj;
  return entityType === 'assets-test'
    ? unsavedTestsOf({ tarVEXId, id })
    : unsavedTestsIn({ isQuote, tarVEXId: projectId }, { costcenterId, tarVEXId, id });
}
