export function sampleAttachments() {
  return {};
}
