import { randomUUID } from 'node:crypto';
import type { Phone } from '../phone.ts';

interface Transaction {
  callbackUrl: string;
  state: string;
}

export const isSquare = (app: string) => app.startsWith('square-commerce-v1') || app === 'com.squareup';

/** The Square app. It comes to the front when a payment starts, and leaves when the payment ends. */
export function squarePos(phone: Phone) {
  const { platform } = phone.settings;
  const tell = (event: string, data: object) => phone.notify({ plugin: 'SquarePos', event, data });

  /**
   * Tells the app how the payment ended. An iPhone does so by opening a URL, which the app hands to
   * `handleIosResponse`.
   */
  function answer({ callbackUrl, state }: Transaction, result: { id?: string; error?: string }): void {
    const { id, error } = result;
    if (platform === 'ios') {
      const data = error
        ? { status: 'error', error_code: error, state }
        : { status: 'ok', transaction_id: id, client_transaction_id: `client-${id}`, state };
      const url = `${callbackUrl}?data=${encodeURIComponent(JSON.stringify(data))}`;
      phone.notify({ plugin: 'App', event: 'appUrlOpen', data: { url } });
    } else if (error) tell('transactionFailed', { error_code: error, state });
    else tell('transactionComplete', { serverTransactionId: id, clientTransactionId: `client-${id}`, state });
  }

  function goOn(transaction: Transaction): void {
    const { square } = phone.settings;
    if (square === 'waits') return;
    phone.cardPayment = undefined;
    phone.notify({ plugin: 'App', event: 'resume' });
    if (square === 'cancels') return answer(transaction, { error: 'payment_canceled' });
    if (square === 'loggedOut') return answer(transaction, { error: 'not_logged_in' });
    const id = randomUUID();
    for (let times = square === 'paysTwice' ? 2 : 1; times; times--) answer(transaction, { id });
  }

  return {
    initApp: () => ({ message: 'set applicationId' }),
    startTransaction(transaction: Transaction) {
      phone.notify({ plugin: 'App', event: 'pause' });
      phone.cardPayment = () => goOn(transaction);
      setTimeout(() => phone.cardPayment?.(), 100);
    },
    handleIosResponse({ url }: { url: string }) {
      const { status, state, error_code, transaction_id, client_transaction_id } = JSON.parse(
        new URL(url).searchParams.get('data') ?? '{}',
      );
      if (status === 'ok')
        tell('transactionComplete', {
          serverTransactionId: transaction_id,
          clientTransactionId: client_transaction_id,
          state,
        });
      else tell('transactionFailed', { error: error_code, state });
    },
  };
}
