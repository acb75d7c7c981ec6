/** The kinds of items that the lists of the price book offer. */
export const ITEM_TYPE_CATALOGUE = 0;
export const ITEM_TYPE_PREBUILD = 1;
export const ITEM_TYPE_STOCK = 2;
export const ITEM_TYPE_SERVICE_FEE = 3;
export const ITEM_TYPE_ONE_OFF = -1;

/** What each kind of item is called in the addresses of the server. */
export const ITEM_TYPE_PATHS: Record<number, string> = {
  [ITEM_TYPE_CATALOGUE]: 'catalogs',
  [ITEM_TYPE_PREBUILD]: 'prebuilds',
  [ITEM_TYPE_STOCK]: 'catalogs',
  [ITEM_TYPE_SERVICE_FEE]: 'prebuilds',
  [ITEM_TYPE_ONE_OFF]: 'oneOffs',
};
