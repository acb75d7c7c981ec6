export function sampleTasks() {
  return {};
}
