/**
 * Where the link of a note leads. `www.…` counts as https. What is left without a scheme would lead into the app, which
 * would start anew, and so would its own address: that leads nowhere.
 */
export function linkAddress(href: string): string | null {
  const address = href.trim().replace(/^(\/\/|(?=www\.))/i, 'https://');
  const isOutside = /^[a-z][a-z\d+.-]*:/i.test(address) && !address.startsWith(location.origin);
  return isOutside ? address : null;
}
