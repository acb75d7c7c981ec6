import { PluginListenerHandle, registerPlugin } from '@capacitor/core';

export interface SquareTransaction {
  /** In cents, or in the smallest unit of another currency. */
  totalAmount: number;
  currencyCode: string;
  locationId: string;
  note: string;
  allowedPaymentMethods: ('CARD' | 'CASH' | 'OTHER')[];
  /** The milliseconds after which Square returns to this app by itself. */
  autoReturnTimeout: number;
  callbackUrl: string;
  /** Square returns this text with its answer. */
  state: string;
}

export interface SquareSuccess {
  state?: string;
  serverTransactionId?: string;
  clientTransactionId?: string;
}

/** Android gives `error_code` and `errorDebugDescription`, iOS gives `error` and `message`. */
export interface SquareFailure {
  state?: string;
  error_code?: string;
  errorDebugDescription?: string;
  error?: string;
  message?: string;
}

interface SquarePosPlugin {
  initApp(options: { applicationId: string }): Promise<{ message: string }>;
  startTransaction(transaction: SquareTransaction): Promise<void>;
  /** Reads the answer from the address through which Square returned, and tells it as an event. */
  handleIosResponse(options: { url: string }): Promise<void>;
  addListener(event: 'transactionComplete', listener: (answer: SquareSuccess) => void): Promise<PluginListenerHandle>;
  addListener(event: 'transactionFailed', listener: (answer: SquareFailure) => void): Promise<PluginListenerHandle>;
}

/** The plugin that talks to the Square Point of Sale app. Its native code is in `plugins/square-pos`. */
export const SquarePos = registerPlugin<SquarePosPlugin>('SquarePos');
