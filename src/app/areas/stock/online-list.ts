import { UNSTABLE, isUnstable } from '../../base/basics/load-status';
import { FormattedError } from '../../base/server/api.service';

/** A page of what the server lists. The message tells a connection that broke off from other failures. */
export interface OnlineList<Row> {
  success: boolean;
  message?: typeof UNSTABLE;
  data?: Row[];
}

/** The request has to fail with its full error. */
export async function toOnlineList<Row>(answer: Promise<Row[] | null>): Promise<OnlineList<Row>> {
  try {
    const data = await answer;
    return data ? { success: true, data } : { success: false };
  } catch (error) {
    return isUnstable(error as FormattedError) ? { success: false, message: UNSTABLE } : { success: false };
  }
}
