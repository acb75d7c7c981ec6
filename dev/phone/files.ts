import { join, normalize } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { Phone } from './phone.ts';

/** The app's own folder, as a real phone names it. Its files lie in the simulated phone's folder on this machine. */
const HOME = '/data/user/0/com.tarvex.mobile/';

const DIRECTORIES: Record<string, string> = {
  DATA: 'files',
  LIBRARY: 'files',
  DOCUMENTS: 'documents',
  CACHE: 'cache',
  EXTERNAL: 'external',
  EXTERNAL_STORAGE: 'storage',
};

/** The full path of a file on the phone. Without a directory, `path` is a file URI or full already. */
export function phonePath(path: string, directory?: string): string {
  if (directory) return join(HOME, DIRECTORIES[directory], path);
  return path.startsWith('file:') ? fileURLToPath(path) : path;
}

export const uriOf = (path: string): string => pathToFileURL(path).href;

/** The file on this machine, or nothing for a path that the app may not see. */
export function localFile(phone: Phone, path: string): string | undefined {
  const inside = normalize(path);
  return inside.startsWith(HOME) ? join(phone.folder, inside.slice(HOME.length)) : undefined;
}
