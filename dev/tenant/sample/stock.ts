export function sampleStock() {
  return {};
}
