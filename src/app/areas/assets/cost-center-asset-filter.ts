/** Filters the assets of a cost centre by type, where 0 and -1 stand for all, and by test result. */
export const buildCostCenterAssetFilter = (
  isQuote: boolean,
  costcenterID: number,
  assetTypeID?: number | null,
  testResult?: number | null,
) => ({
  isQuote,
  costcenterID,
  ...(assetTypeID && assetTypeID !== -1 && { assetTypeID }),
  ...(testResult != null && { testResult }),
});
