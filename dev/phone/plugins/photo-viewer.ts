import type { Phone } from '../phone.ts';

interface Show {
  images: { url: string }[];
  startFrom: number;
}

/** Shows nothing. On Android it refuses files, because it wants a permission that the app doesn't declare. */
export function photoViewer(phone: Phone) {
  return {
    show({ images, startFrom }: Show) {
      const hasFile = images.some(({ url }) => url.startsWith('file:') || url.includes('_capacitor_file_'));
      if (hasFile && phone.settings.platform === 'android')
        throw new Error(
          'Missing the following permissions in AndroidManifest.xml:\nandroid.permission.READ_MEDIA_IMAGES\n',
        );
      return { result: true, imageIndex: startFrom };
    },
  };
}
