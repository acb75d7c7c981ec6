import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Phone } from '../phone.ts';

/**
 * Keeps its entries in a file, so that the database's encrypted records are readable as long as the database exists.
 */
export function secureStorage(phone: Phone) {
  const file = join(phone.folder, 'secure-storage.json');
  const read = (): Record<string, string> => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {});
  const write = (entries: Record<string, string>) => {
    writeFileSync(file, JSON.stringify(entries));
    return { value: true };
  };
  const need = (key: string) => {
    if (!(key in read())) throw new Error('Item with given key does not exist');
  };
  return {
    get({ key }: { key: string }) {
      need(key);
      return { value: read()[key] };
    },
    set: ({ key, value }: { key: string; value: string }) => write({ ...read(), [key]: value }),
    remove({ key }: { key: string }) {
      need(key);
      const { [key]: _, ...rest } = read();
      return write(rest);
    },
    keys: () => ({ value: Object.keys(read()) }),
    clear: () => write({}),
    getPlatform: () => ({ value: phone.settings.platform }),
  };
}
