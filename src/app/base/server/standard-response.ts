/** How logins, logouts, refreshes and many writes end. */
export interface StandardResponse {
  success: boolean;
  message: string;
}

export const standardResponse = (): StandardResponse => ({ success: false, message: '' });

/** How the tables of the user and of the tokens fail. */
export const storeFailure = (message: string, error: unknown) => ({
  ...standardResponse(),
  message,
  errorCode: (error as { code?: number | string } | undefined)?.code ?? '',
});
