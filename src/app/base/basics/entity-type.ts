/** The kinds of records that are written to the server. */
export type EntityType =
  | 'project'
  | 'cost-center'
  | 'catalogue-item'
  | 'pre-build-item'
  | 'labour-item'
  | 'one-off'
  | 'customer'
  /** A new site, or the notes of one. */
  | 'site'
  /** The time that was worked. */
  | 'schedule'
  | 'clock-on-off'
  /** A photo of a job. */
  | 'attachment'
  /** A file in the folders of a job, quote, site, asset, asset test or task. */
  | 'attachments'
  | 'mobile-status-log'
  /** The materials, notes and signatures of a schedule. */
  | 'stock-material'
  | 'audits'
  | 'payment'
  /** Assets of a cost centre with their test results. */
  | 'assets'
  | 'project-logs'
  | 'tasks'
  /** The description and notes of a job or quote in Service. */
  | 'service-project'
  | 'assets-test'
  /** A new asset, or the fields of one. */
  | 'asset'
  | 'costcenter-asset';

/** The kinds that the sales pages send themselves, together with their project. */
export const SENT_WITH_PROJECT: readonly string[] = [
  'project',
  'cost-center',
  'catalogue-item',
  'pre-build-item',
  'labour-item',
  'one-off',
  'customer',
  'site',
] satisfies EntityType[];
