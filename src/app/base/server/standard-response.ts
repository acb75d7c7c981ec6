/** The result of logins, logouts, refreshes and many writes. */
export interface StandardResponse {
  success: boolean;
  message: string;
}

export const standardResponse = (): StandardResponse => ({ success: false, message: '' });

/** The error with which the tables of the user and of the tokens fail. */
export const storeFailure = (message: string, error: unknown) => ({
  ...standardResponse(),
  message,
  errorCode: (error as { code?: number | string } | undefined)?.code ?? '',
});
