export interface Environment {
  production: boolean;
  NAME: 'prod' | 'dev';
  CLIENT_ID: string;
  CLIENT_SECRET: string;
  /** Crash reporting is off without it. */
  RAYGUN_API_KEY: string;
  /** Product analytics are off without it. */
  PENDO_API_KEY: string;
  /** Whether the native projects are set up for push notifications; Android ends an app that registers without. */
  HAS_PUSH_NOTIFICATIONS: boolean;
  /** The Square Point of Sale app, which takes card payments, asks for it. */
  SQUARE_APPLICATION_ID: string;
  /** Tenants whose customers pay by card or cash there, and in no other way. */
  SQUARE_CARD_AND_CASH_ONLY_HOSTS: string[];
  /** The built-in hosting domains of the tenants; the first is the standard one. */
  DOMAIN_SUFFIXES: [string, string];
  TERMS_URL: string;
  HELP_GUIDE_URL: string;
  /** Records a page of every list that grows while it is scrolled. */
  INFINITE_SCROLLING_SIZE: number;
  INFINITE_SCROLLING_DELAY: number;
  FORMS_DEBOUNCE_DELAY: number;
}

/** What every build has in common. */
export const common = {
  INFINITE_SCROLLING_SIZE: 50,
  INFINITE_SCROLLING_DELAY: 500,
  FORMS_DEBOUNCE_DELAY: 1000,
};
