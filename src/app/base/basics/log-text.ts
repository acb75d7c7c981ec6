const SECRET = /password|token|secret|authorization|signature/i;

/** JSON for logs and crash reports: with an error's message and stack, and without what nobody may read there. */
export function toLogText(value: unknown): string {
  try {
    return JSON.stringify(value, (key, member: unknown) => {
      if (SECRET.test(key) && member) return '…';
      return member instanceof Error ? { ...member, message: member.message, stack: member.stack } : member;
    });
  } catch {
    return String(value);
  }
}
