/** How logins, logouts, refreshes and many writes end. */
export interface StandardResponse {
  success: boolean;
  message: string;
}

export const standardResponse = (): StandardResponse => ({ success: false, message: '' });
