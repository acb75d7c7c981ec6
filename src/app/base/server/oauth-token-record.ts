/** What the token endpoint issued last. A removed field is absent, which is not the same as empty. */
export interface OAuthTokenRecord {
  tokenType?: string;
  accessToken?: string;
  refreshToken?: string;
  /** The lifetime in seconds, as the server gave it. */
  expiresAt?: number;
}

export const EMPTY_TOKEN_RECORD: Readonly<Required<OAuthTokenRecord>> = {
  tokenType: '',
  accessToken: '',
  refreshToken: '',
  expiresAt: 0,
};
