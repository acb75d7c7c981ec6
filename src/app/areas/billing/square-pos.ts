import { PluginListenerHandle, registerPlugin } from '@capacitor/core';

export interface SquareTransaction {
  /** In cents, or whatever the currency has. */
  totalAmount: number;
  currencyCode: string;
  locationId: string;
  note: string;
  allowedPaymentMethods: ('CARD' | 'CASH' | 'OTHER')[];
  /** In milliseconds, after which Square returns to this app by itself. */
  autoReturnTimeout: number;
  callbackUrl: string;
  /** Comes back with the answer. */
  state: string;
}

export interface SquareSuccess {
  state?: string;
  serverTransactionId?: string;
  clientTransactionId?: string;
}

/** Android tells the first two, iOS the others. */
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

/** The way to the Square Point of Sale app. Its native halves lie in `plugins/square-pos`. */
export const SquarePos = registerPlugin<SquarePosPlugin>('SquarePos');
