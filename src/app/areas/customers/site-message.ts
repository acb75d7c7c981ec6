import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { ServerRecord } from '../../base/store/server-record';
import { addressBody } from './address-body';
import { Site } from './site';
import { Zone } from './zone';

/**
 * A new site, or one whose notes were changed on a job or quote. In the second case, `id` is the server's id of the
 * site, and `tarVEXId` that of the job or quote.
 */
class SiteEntity extends entityOf('site', Site) {
  declare zoneObj?: Zone;

  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.zoneObj = configuration.zoneObj as Zone | undefined;
  }

  override getProject(): ProjectOfMessage | undefined {
    if (!this.tarVEXId) return undefined;
    return { projectId: this.tarVEXId, messageType: this.entityObj['isQuote'] ? 'Quote' : 'Job' };
  }

  override getURL(withId: boolean): string {
    return `/sites/${withId ? this.id : ''}?module=${this.entityObj['moduleName'] || 'SE'}`;
  }
}

export class SitePostMessage extends PostMessage(SiteEntity) {
  override bodyOf({ name, addressDetails }: Site): object {
    const { zoneObj } = this.entity;
    return { Name: name, ...(zoneObj && { Zone: zoneObj.tarVEXId }), Address: addressBody(addressDetails) };
  }
}

/** Changed notes of a site. They are sent on their own, while a new site is sent together with its project. */
export class SitePatchMessage extends PatchMessage(SiteEntity) {
  constructor(stored?: ServerRecord | null, configuration?: MessageConfiguration) {
    super(stored, configuration);
    this.isTimeSheet = true;
  }

  override bodyOf({ siteNotes }: Site): object {
    return { SiteNotes: siteNotes || '' };
  }

  /**
   * Replaces only messages of the same job or quote, because a project stays a draft until its own message was sent.
   */
  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && waiting.projectId === this.projectId && waiting.messageType === this.messageType;
  }

  /** Keeps the text from before the replaced change, because that is what the server still has. */
  override takeOver({ entity }: ApiMessage): void {
    this.entity.entityObj['earlierText'] = entity?.entityObj['earlierText'];
  }
}
