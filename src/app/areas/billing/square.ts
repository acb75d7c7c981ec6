/** The address by which the Square Point of Sale app returns to this app after a card payment. */
export const SQUARE_CALLBACK_URL = 'tarvexMobileSquare://';

/** Square is installed if the phone can open this: the URL scheme on iOS, the package on Android. */
export const SQUARE_IOS_URL_SCHEME = 'square-commerce-v1://';
export const SQUARE_ANDROID_PACKAGE = 'com.squareup';

export const SQUARE_IOS_STORE_PAGE = 'https://apps.apple.com/app/id335393788';
export const SQUARE_ANDROID_STORE_PAGE = `https://play.google.com/store/apps/details?id=${SQUARE_ANDROID_PACKAGE}`;

export const SQUARE_ERROR_LOCATION = 'com.squareup.register.ERROR_ILLEGAL_LOCATION_ID';

/** Android's answer when nobody is logged in to Square. Other such answers contain `SQUARE_NOT_LOGGED_IN_MARK`. */
export const SQUARE_ERROR_NOT_LOGGED_IN =
  'ErrorUSER_NOT_LOGGED_IN\nclientTransactionIdThe merchant must be logged in to Square Point of Sale.';
export const SQUARE_NOT_LOGGED_IN_MARK = 'not_logged_in';
