export const SETTINGS = {
  /** How many records one page of a list holds. */
  pageSize: 200,
  /** How many seconds an access token is valid. With 0, even a new one is refused. */
  tokenLifetime: 3600,
  /** The kinds of token ("access", "refresh") that are refused if they were issued before the last reset. */
  revoked: [] as string[],
  mobileAPIVersion: '21.0',
  severalCompanies: false,
  clientId: 'development',
  clientSecret: 'development',
};

export type Settings = typeof SETTINGS;
