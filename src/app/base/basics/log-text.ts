const SECRET = /password|token|secret|authorization|signature/i;

/**
 * JSON for logs and crash reports. It has the message and stack of an error, but no passwords, tokens or signatures.
 */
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
