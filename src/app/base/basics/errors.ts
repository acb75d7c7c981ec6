export interface ErrorEntry {
  code: string;
  message: string;
}

/**
 * The app's own errors. The code identifies an error where it is thrown or logged, the message tells where it arose.
 */
export const ERRORS = {
  ParameterIsFalsy: { code: 'e-007-000-000', message: '[ErrorService - throw] falsy parameter passed to method' },
  RunTimeException: { code: 'e-007-001-001', message: '[ErrorService - throw] unhandled exception from method' },
  saveServiceSchedule: { code: 'e-007-002-000', message: '[SchedulesService - saveServiceSchedule()] error' },
  saveServiceScheduleGetSchedule: {
    code: 'e-007-002-001',
    message: '[SchedulesService - saveServiceSchedule()] getSchedulesByDateAndProjectIdAndCCId() error',
  },
  saveServiceScheduleUpdateSchedule: {
    code: 'e-007-002-002',
    message: '[SchedulesService - saveServiceSchedule()] update() error',
  },
  saveServiceScheduleUpdateScheduleByTarvexId: {
    code: 'e-007-002-003',
    message: '[SchedulesService - saveServiceSchedule()] updateRecordByTarvexId() error',
  },
  saveServiceScheduleUpdateScheduleByUUID: {
    code: 'e-007-002-004',
    message: '[SchedulesService - saveServiceSchedule()] updateRecordByUUID() error',
  },
  saveServiceScheduleStore: {
    code: 'e-007-002-005',
    message: '[SchedulesService - saveServiceSchedule()] store() error',
  },
  saveServiceScheduleBlockStore: {
    code: 'e-007-003-001',
    message: '[Schedule Job Cards Page - updateRunningBlockSchedule()] store() error',
  },
  applicationDetailsOpenDeviceSettings: {
    code: 'e-007-004-001',
    message: '[NativeSettingsPluginService - applicationDetails$()] openDevicePhotoSettings() error',
  },
  applicationDetailsLimitedPhotosAlert: {
    code: 'e-007-004-002',
    message: '[NativeSettingsPluginService - applicationDetails$()] getLimitedPhotosAlertModalConfig() error',
  },
  nativePlatformAlert: { code: 'e-007-005-000', message: '[NativePlatformPluginService - isNativePlatform()] error' },
  photoViewerPluginShowWithURLGeneric: {
    code: 'e-007-006-000',
    message: '[PhotoViewerPluginService - showWithUrl()] generic error',
  },
  NoRefreshToken: { code: 'e-007-007-000', message: '[AuthService - refreshAccessToken$] No refresh token' },
  authServiceGetAccessTokenGenericError: {
    code: 'e-007-007-001',
    message: '[AuthService - get accessToken$()] Generic error',
  },
  authServiceGetRefreshTokenGenericError: {
    code: 'e-007-007-002',
    message: '[AuthService - get refreshToken$()] Generic error',
  },
  authServiceGetTokenTypeGenericError: {
    code: 'e-007-007-003',
    message: '[AuthService - get tokenType$()] Generic error',
  },
  InvalidUsernamePasswordAuth: {
    code: 'e-007-007-004',
    message: '[AuthService - authWithUsernameAndPassword$()] Invalid username and password',
  },
  UsernamePasswordAuthGenericError: {
    code: 'e-007-007-005',
    message: '[AuthService - authWithUsernameAndPassword$()] Generic error',
  },
  OAuthAdapterGetValueForKeyNotFound: {
    code: 'e-007-007-006',
    message: '[OAuthDBAdapterService - get$()] value for key not found',
  },
  apiServiceGetBaseApiURLNoUserDefined: {
    code: 'e-007-008-000',
    message: '[APIService - getBaseAPIURL()] No user defined',
  },
  pendoNoSalesforceID: { code: 'e-007-009-000', message: '[PendoService - intializePendo$()] no salesforceID' },
  siteNotesSaveJobOverviewGenericError: {
    code: 'e-007-010-000',
    message: '[ServiceJobOverviewPage - openSiteNotes()] Generic error while saving job overview',
  },
  siteNotesSaveJobOverviewNoSiteId: {
    code: 'e-007-010-001',
    message: '[ServiceJobOverviewPage - openSiteNotes()] No site id from project',
  },
  siteNotesSaveJobOverviewNoTarVEXId: {
    code: 'e-007-010-002',
    message: '[ServiceJobOverviewPage - openSiteNotes()] No tarVEXId from project',
  },
  featureFlagServiceFailedToGetFlag: {
    code: 'e-007-011-001',
    message: '[FeatureFlagService - isEnabled$()] Failed to get flag',
  },
  addIdemIdempotencyKeyError: {
    code: 'e-007-012-000',
    message: '[IdempotencyKeysDbService - addIdempotencyKey$()] generic error',
  },
  checkIdempotencyKeyExistsError: {
    code: 'e-007-012-001',
    message: '[IdempotencyKeysDbService - checkIdempotencyKeyExists$()] Cannot find key',
  },
  cleanUpOldRecordsError: {
    code: 'e-007-012-002',
    message: '[IdempotencyKeysDbService - cleanUpOldRecords$()] generic error',
  },
  stockPageStockItemsSearchGenericError: {
    code: 'e-007-012-000',
    message: '[StockPage - searchStockItems$()] Generic error while searching stock items',
  },
  stockPageDisplayItemsGenericError: {
    code: 'e-007-012-001',
    message: '[StockPage - displayItems$()] Generic error while creating display items',
  },
  commonAttachmentsDownloadErrorDownloadingFile: {
    code: 'e-007-013-000',
    message: '[CommonAttachmentsPage - downloadFile()] Error downloading file',
  },
} satisfies Record<string, ErrorEntry>;
