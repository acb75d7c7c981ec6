import { Environment, common } from './common';

export const environment: Environment = {
  ...common,
  production: false,
  NAME: 'dev',
  CLIENT_ID: 'development',
  CLIENT_SECRET: 'development',
  RAYGUN_API_KEY: '',
  PENDO_API_KEY: '',
  HAS_PUSH_NOTIFICATIONS: true,
  SQUARE_APPLICATION_ID: 'development',
  SQUARE_CARD_AND_CASH_ONLY_HOSTS: [],
  // Requests to `https://<build>.localhost` are carried to the development host.
  DOMAIN_SUFFIXES: ['.localhost', '.cloud.localhost'],
  TERMS_URL: '/dev/pages/terms',
  HELP_GUIDE_URL: '/dev/pages/help',
};
