export function sampleSales() {
  return {};
}
