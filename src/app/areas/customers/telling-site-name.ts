/** The name of a site, unless it says the same as the customer's name or as the address below it. */
export const tellingSiteName = (name?: string | null, address?: string | null, customerName = ''): string =>
  !name || name === customerName || address?.startsWith(name) ? '' : name;
