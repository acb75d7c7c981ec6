import { Injectable } from '@angular/core';

/** Data URLs of pictures held as base64 text. */
@Injectable({ providedIn: 'root' })
export class ImagesService {
  getImageURL(data?: string | null, mediaType?: string | null): string {
    return data && mediaType ? this.getdisplayImagePrefix(mediaType) + data : '';
  }

  getdisplayImagePrefix(mediaType?: string | null): string {
    return mediaType ? `data:${mediaType};base64,` : '';
  }
}
