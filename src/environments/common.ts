export interface Environment {
  production: boolean;
  NAME: 'prod' | 'dev';
  CLIENT_ID: string;
  CLIENT_SECRET: string;
  /** The key of the crash-reporting service. Without it, nothing is reported. */
  RAYGUN_API_KEY: string;
  /** The key of the product-analytics service. Without it, nothing is measured. */
  PENDO_API_KEY: string;
  /**
   * Whether the native projects are set up for push notifications. If they aren't, Android ends an app that registers
   * for them.
   */
  HAS_PUSH_NOTIFICATIONS: boolean;
  /** The id by which the Square Point of Sale app, which takes card payments, knows this app. */
  SQUARE_APPLICATION_ID: string;
  /** The tenants whose customers pay only by card or cash in the Square app. */
  SQUARE_CARD_AND_CASH_ONLY_HOSTS: string[];
  /** The built-in hosting domains of the tenants; the first is the standard one. */
  DOMAIN_SUFFIXES: [string, string];
  TERMS_URL: string;
  HELP_GUIDE_URL: string;
  /** How many records are added at a time to a list that grows while it is scrolled. */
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
