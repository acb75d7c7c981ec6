import type { Page } from '@playwright/test';
import type { Tenant, TenantRequest } from './tenant.ts';

export interface Change {
  /** The `entityType` of the message that the change becomes. */
  type: string;
  record: Record<string, unknown>;
  otherData?: object;
  /** The table that the page stores the record in before it publishes the change. */
  table?: string;
}

/** Does what pages do with their changes: stores them and publishes them on the event bus. */
export const publish = (page: Page, ...changes: Change[]): Promise<void> =>
  page.evaluate(async list => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const messages = app.logoutService.messageSender.apiMessageDbService;
    await messages.kinds.load();
    const tables = [...messages.localStore.tables];
    const published: object[] = [];
    const uploads: object[] = [];
    for (const { type, record, table, otherData } of list) {
      // Turns the plain record into the model that pages work with, in the way in which stored messages are read.
      const stored = { type: { type: 'post' }, entity: { type, entityObj: record } };
      const { entityObj } = messages.createObject(stored).entity;
      if (table) await tables.find(({ DB_KEY }) => DB_KEY === table).store(entityObj, true);
      (type === 'attachments' ? uploads : published).push({ entityObj, entityType: type, otherData });
    }
    const { eventService, messageIntake } = app.appEventsService;
    // For new files, the uploads create the messages themselves.
    await messageIntake.apiMessageService.createPostMessage(uploads);
    eventService.publish('EVENT_API_CREATE_MESSAGE', published);
  }, changes);

/** Sends failed messages again, as an agenda does when it refreshes. */
export const wakeQueue = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    return app.logoutService.messageSender.autoRetryFailedMessages();
  });

/** The queued messages that the tenant has received, in order. */
export async function sentMessages(tenant: Tenant): Promise<(TenantRequest & { id: string; key: string })[]> {
  const requests = (await tenant.requests()).map(request => {
    const { messageId, idempotencyKey } = JSON.parse(request.headers['x-additional-info'] ?? '{}');
    return { ...request, id: messageId, key: idempotencyKey };
  });
  return requests.filter(({ id }) => id);
}
