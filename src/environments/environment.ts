import { Environment, common } from './common';

/** The settings that a deployment supplies. `scripts/build.mjs` replaces this name with their values. */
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
