import type { Permission, Phone } from '../phone.ts';

/** The two methods of every plugin with permissions. `names` maps the plugin's own names to the phone's permissions. */
export function permissions(phone: Phone, names: Record<string, Permission>) {
  const check = () =>
    Object.fromEntries(
      Object.entries(names).map(([name, permission]) => [name, phone.settings.permissions[permission] ?? 'prompt']),
    );
  return {
    checkPermissions: check,
    requestPermissions({ permissions: asked = Object.keys(names) }: { permissions?: string[] }) {
      for (const name of asked) phone.allows(names[name]);
      return check();
    },
  };
}
