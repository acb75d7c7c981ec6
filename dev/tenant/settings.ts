export const SETTINGS = {
  /** Records a page of a list. */
  pageSize: 200,
  /** Seconds until an access token expires; 0 refuses even a fresh one. */
  tokenLifetime: 3600,
  /** Kinds of token ("access", "refresh") of which those issued before this reset no longer serve. */
  revoked: [] as string[],
  mobileAPIVersion: '21.0',
  severalCompanies: false,
  clientId: 'development',
  clientSecret: 'development',
};

export type Settings = typeof SETTINGS;
