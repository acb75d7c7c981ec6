import { UNSTABLE, isUnstable } from '../../base/basics/load-status';
import { FormattedError } from '../../base/server/api.service';

/** A page of a list on the server. After a failure, `message` is `UNSTABLE` if the connection broke off. */
export interface OnlineList<Row> {
  success: boolean;
  message?: typeof UNSTABLE;
  data?: Row[];
}

/** Turns the answer to a request into a page. The request must be sent with `throwFullError`. */
export async function toOnlineList<Row>(answer: Promise<Row[] | null>): Promise<OnlineList<Row>> {
  try {
    const data = await answer;
    return data ? { success: true, data } : { success: false };
  } catch (error) {
    return isUnstable(error as FormattedError) ? { success: false, message: UNSTABLE } : { success: false };
  }
}
