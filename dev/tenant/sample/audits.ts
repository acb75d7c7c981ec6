export function sampleAudits() {
  return {};
}
