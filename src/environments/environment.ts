import { Environment, common } from './common';

/** What a deployment supplies; the build puts its values in place of this name. */
declare const DEPLOYMENT: Pick<
  Environment,
  | 'CLIENT_ID'
  | 'CLIENT_SECRET'
  | 'RAYGUN_API_KEY'
  | 'PENDO_API_KEY'
  | 'HAS_PUSH_NOTIFICATIONS'
  | 'SQUARE_APPLICATION_ID'
  | 'SQUARE_CARD_AND_CASH_ONLY_HOSTS'
  | 'DOMAIN_SUFFIXES'
  | 'TERMS_URL'
  | 'HELP_GUIDE_URL'
>;

export const environment: Environment = { ...common, ...DEPLOYMENT, production: true, NAME: 'prod' };
