/** A maps app for an iPhone. */
export interface MapOption {
  name: string;
  picture: string;
  /** The start of the URL that opens the app. The address to show is appended. */
  url: string;
  appStoreUrl: string;
}

/** The user record stores the chosen app as its place in this list. */
export const MAP_OPTIONS: MapOption[] = [
  {
    name: 'Apple Maps',
    picture: 'assets/apple-maps.svg',
    url: 'maps:q=',
    appStoreUrl: 'https://apps.apple.com/app/id915056765',
  },
  {
    name: 'Google Maps',
    picture: 'assets/google-maps.svg',
    url: 'comgooglemaps://?q=',
    appStoreUrl: 'https://apps.apple.com/app/id585027354',
  },
  {
    name: 'Waze',
    picture: 'assets/waze.svg',
    url: 'waze://?q=',
    appStoreUrl: 'https://apps.apple.com/app/id323229106',
  },
];
