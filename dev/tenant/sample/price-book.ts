export function samplePriceBook() {
  return {};
}
