import { existsSync } from 'node:fs';
import { localFile, phonePath } from '../files.ts';
import type { Phone } from '../phone.ts';
import { PluginError } from '../plugin.ts';

/** Shows nothing, but refuses a file that doesn't exist. */
export function fileViewer(phone: Phone) {
  return {
    openDocumentFromLocalPath({ path }: { path: string }) {
      const file = localFile(phone, phonePath(path));
      if (!file || !existsSync(file))
        throw new PluginError('The file you are trying to open does not exist.', 'OS-PLUG-FLVW-0004');
    },
  };
}
