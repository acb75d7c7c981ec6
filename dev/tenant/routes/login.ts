import type { Answer } from '../../http.ts';
import { need, ok, type Routes } from '../call.ts';
import type { ServerRecord } from '../records.ts';
import { now, type Tenant } from '../tenant.ts';

type Kind = 'access' | 'refresh';

interface Token {
  tenant: string;
  kind: Kind;
  username: string;
  at: number;
}

/** Answers `POST /oauth2/token`, by which the app logs in and refreshes its tokens. */
export function answerToken(tenant: Tenant, body: ServerRecord): Answer {
  const { settings, users } = tenant.state;
  if (body['client_id'] !== settings.clientId || body['client_secret'] !== settings.clientSecret) {
    return refuse(401, 'invalid_client', 'The client credentials are invalid');
  }
  switch (body['grant_type']) {
    case 'password': {
      const { username, password } = body;
      if (!Object.hasOwn(users, username) || users[username].password !== password) {
        return refuse(401, 'invalid_grant', 'Invalid username and password combination');
      }
      return issueTokens(tenant, username);
    }
    case 'refresh_token': {
      const username = readToken(tenant, 'refresh', body['refresh_token']);
      return username ? issueTokens(tenant, username) : refuse(400, 'invalid_grant', 'Invalid refresh token');
    }
    default:
      return refuse(400, 'unsupported_grant_type', 'The grant type is unavailable');
  }
}

/** The user of the access token in the Authorization header, if the token is still valid. */
export function findUser(tenant: Tenant, authorization = ''): ServerRecord | undefined {
  const [type, token] = authorization.split(' ');
  const username = type === 'Bearer' && readToken(tenant, 'access', token);
  return username ? tenant.state.users[username].profile : undefined;
}

/** Routes that need no login. */
export const loginRoutes: Routes = {
  'POST resetPassword': ({ tenant, body }) => {
    need(body, 'Email');
    const known = Object.values(tenant.state.users).some(
      ({ profile }) => profile.Email.toLowerCase() === body['Email'],
    );
    return ok(
      known ? { success: true, message: '' } : { success: false, message: 'No employee has this email address.' },
    );
  },
};

const refuse = (status: number, error: string, description: string): Answer => ({
  status,
  body: { error, error_description: description },
});

function issueTokens(tenant: Tenant, username: string): Answer {
  // The token itself says whose it is, so that a login outlives a restart of this host.
  const token = (kind: Kind) =>
    Buffer.from(JSON.stringify({ tenant: tenant.name, kind, username, at: now() } satisfies Token)).toString(
      'base64url',
    );
  return ok({
    access_token: token('access'),
    refresh_token: token('refresh'),
    token_type: 'Bearer',
    expires_in: tenant.state.settings.tokenLifetime,
  });
}

function readToken(tenant: Tenant, kind: Kind, text = ''): string | undefined {
  const { settings, users } = tenant.state;
  let token: Token;
  try {
    token = JSON.parse(Buffer.from(text, 'base64url').toString());
  } catch {
    return undefined;
  }
  const expired = kind === 'access' && now() >= token.at + settings.tokenLifetime * 1000;
  const revoked = settings.revoked.includes(kind) && token.at < tenant.resetAt;
  const known = tenant.hasIssued(token) && token.kind === kind && Object.hasOwn(users, token.username);
  return known && !expired && !revoked ? token.username : undefined;
}
