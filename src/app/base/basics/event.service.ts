import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { environment } from '../../../environments/environment';
import type { MessageConfiguration } from '../basics/message-configuration';

type Id = number | string;

const stream = <T = void>(): Subject<T> => new Subject<T>();

/**
 * The app-wide event bus. Subscribers run inside `publish`, in the order in which they subscribed, and never get
 * earlier events.
 */
@Injectable({ providedIn: 'root' })
export class EventService {
  readonly events = {
    ADDED_ITEMS_MODIFIED: stream<{
      partItems: unknown[];
      laborItems: unknown[];
      autoCalcLabor: boolean;
      customer: unknown;
      project: unknown;
    }>(),
    ATTACHMENTS_UPDATED: stream<unknown[]>(),
    CONVERT_TO_JOB: stream(),
    EVENT_AGENDA_MODIFIED: stream<Id[]>(),
    EVENT_API_CREATE_MESSAGE: stream<MessageConfiguration | MessageConfiguration[] | undefined>(),
    EVENT_APP_REFRESH_USER: stream(),
    EVENT_BROWSER_LAUNCH: stream<string>(),
    EVENT_ESTIMATE_COSTCENTER_CHANGE: stream<Id>(),
    EVENT_ESTIMATE_INVALID_DATA: stream(),
    EVENT_ESTIMATE_INVALID_DATA_MESSAGE: stream(),
    EVENT_ESTIMATE_VALID_DATA: stream(),
    EVENT_NOTIIFCATION_RECEIEVED: stream(),
    EVENT_PAGE_COUNTER: stream<{ counter: string; type: string }>(),
    EVENT_PRESENTATION_BEST_MEMBERSHIP_DISCOUNT_MODIFIED: stream<unknown>(),
    EVENT_PRESENTATION_COMPLETE: stream<'rendered'>(),
    EVENT_PRESENTATION_PROJECT_MODIFIED: stream<unknown>(),
    EVENT_PRICEBOOK_ITEM_CREATED: stream<unknown>(),
    EVENT_PRICEBOOK_ITEM_MODIFIED: stream<unknown>(),
    EVENT_PROJECT_CREATED: stream(),
    EVENT_PROJECT_DELETED: stream(),
    EVENT_PROJECT_MODIFIED: stream(),
    EVENT_SERVICE_PULL_DOWN_REFRESH: stream<{ refresher: unknown; refresh: boolean; callModule: string }>(),
    /**
     * The server has accepted reported time, or has answered with other time because the payroll allows no more
     * changes.
     */
    EVENT_SCHEDULE_SENT: stream(),
    EVENT_SERVICE_REFRESH_AGENDA: stream(),
    EVENT_SERVICE_STOCK_ITEM_ADDED: stream<{ materialItem: unknown; itemQty: number; costCenterId: Id }>(),
    EVENT_SERVICE_STOCK_MATERIAL_USED: stream(),
    EVENT_TIMESHEET_IS_RECORDING_CHANGE: stream(),
    EVENT_TIMESHEET_REFRESH_AGENDA: stream(),
    EVENT_TIMESHEET_REFRESH_CLOCK: stream(),
    EVENT_TRANSLATION_CHANGE_LANGUAGE: stream<string>(),
    MESSAGES_COUNTER: stream<number>(),
    OPEN_CONNECT: stream(),
    PROJECT_TAX_UPDATED: stream<{ isLabourTax: boolean; newTax: unknown }>(),
    UPDATED_SCHEDULES: stream(),
    EVENT_ASSET_UPDATED: stream(),
    /** Assets on this device were brought up to date with the server. Open lists of assets read them again. */
    EVENT_ASSETS_TAKEN_OVER: stream(),
    UPDATE_STOCK: stream(),
    EVENT_TIME_FORMAT_UPDATE: stream(),
    SAVE_CHANGES: stream(),
    UPDATE_COST_CENTER_TAX_CODE: stream<{ selectedTaxCode: unknown; taxCategory: string }>(),
    UPDATE_NEW_COST_CENTER_TAX_CODE: stream<{ Material: Id; Labour: Id }>(),
    INVOICE_PAYMENT_RECORDED: stream<{ invoiceId: Id; amountReceived: number }>(),
    INVOICE_PAYMENT_SENT: stream<{ invoiceNumber?: number; amount?: number; due?: number }>(),
    EVENT_REFRESH_TASK_LIST: stream(),
    EVENT_LOGOUT: stream<{ message: string }>(),
  };

  publish<N extends EventName>(name: N, ...payload: Payload<N>): void {
    const [data] = payload;
    if (environment.NAME === 'dev') {
      if (data === undefined) console.log(`Publishing to ${name} with no data`);
      else console.log(`Publishing to ${name}: `, data);
    }
    (this.events[name] as Subject<unknown>).next(data);
  }
}

type EventName = keyof EventService['events'];

type PayloadOf<N extends EventName> = EventService['events'][N] extends Subject<infer T> ? T : never;
type Payload<N extends EventName> = PayloadOf<N> extends void ? [] : [PayloadOf<N>];
