export const SETTINGS = {
  /** How many records one page of a list holds. */
  pageSize: 200,
  /** Seconds until an access token expires; 0 refuses even a fresh one. */
  tokenLifetime: 3600,
  /** The kinds of token ("access", "refresh") that are refused if they were issued before the last reset. */
  revoked: [] as string[],
  mobileAPIVersion: '21.0',
  severalCompanies: false,
  clientId: 'development',
  clientSecret: 'development',
};

export type Settings = typeof SETTINGS;
