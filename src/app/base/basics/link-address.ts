/**
 * The address that a link in a note opens. `www.…` counts as https. Null for any other link without a scheme and for
 * the app's own address: both would open the app anew.
 */
export function linkAddress(href: string): string | null {
  const address = href.trim().replace(/^(\/\/|(?=www\.))/i, 'https://');
  const isOutside = /^[a-z][a-z\d+.-]*:/i.test(address) && !`${address}/`.startsWith(`${location.origin}/`);
  return isOutside ? address : null;
}
