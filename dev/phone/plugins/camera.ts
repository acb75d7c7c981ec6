import { copyFileSync, readFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { localFile, phonePath, uriOf } from '../files.ts';
import type { Phone } from '../phone.ts';
import { NO_ANSWER } from '../plugin.ts';
import { permissions } from './permissions.ts';

const SAMPLES = join(import.meta.dirname, '../photos');

/** Each shot of the camera is the next of the phone's photos. In the gallery, the user picks all of them. */
export function camera(phone: Phone) {
  let taken = 0;
  const photos = () => {
    if (!phone.settings.photos.length) throw new Error('User cancelled photos app');
    return phone.settings.photos.map(photo => resolve(SAMPLES, photo));
  };
  const save = (photo: string) => {
    const path = phonePath(`${Date.now()}-${basename(photo)}`, 'CACHE');
    copyFileSync(photo, localFile(phone, path)!);
    return { format: 'jpeg', path: uriOf(path), webPath: `/_capacitor_file_${path}` };
  };
  return {
    ...(phone.settings.platform === 'ios'
      ? permissions(phone, { camera: 'camera', photos: 'photos' })
      : androidPermissions(phone)),
    getPhoto({ source, resultType }: { source?: string; resultType: string }) {
      if (source !== 'PHOTOS' && !phone.allows('camera')) throw new Error('User denied access to camera');
      const all = photos();
      const photo = all[taken++ % all.length];
      if (resultType === 'uri') return { ...save(photo), saved: true };
      const base64 = readFileSync(photo, 'base64');
      return resultType === 'dataUrl'
        ? { format: 'jpeg', dataUrl: `data:image/jpeg;base64,${base64}` }
        : { format: 'jpeg', base64String: base64 };
    },
    pickImages: ({ limit = 0 }: { limit?: number }) => ({
      photos: photos()
        .slice(0, limit || undefined)
        .map(save),
    }),
  };
}

/**
 * Android needs no permission for photos that the user picks. If an app asks only for that permission, it never gets an
 * answer.
 */
function androidPermissions(phone: Phone) {
  const { checkPermissions, requestPermissions } = permissions(phone, { camera: 'camera' });
  return {
    checkPermissions: () => ({ ...checkPermissions(), photos: 'granted' }),
    requestPermissions({ permissions: asked = ['camera'] }: { permissions?: string[] }) {
      return asked.includes('camera') ? { ...requestPermissions({}), photos: 'granted' } : NO_ANSWER;
    },
  };
}
