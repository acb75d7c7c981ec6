/** What a failure says to the user. Requests fail with a text, other operations with a record that holds one. */
export const failureText = (failure: unknown): string =>
  typeof failure === 'string' ? failure : ((failure as { message?: string } | undefined)?.message ?? '');
