import { Pipe, PipeTransform } from '@angular/core';

/** Cuts a long plain text. Formatted notes are limited by the style class `shortened` instead, which cuts no markup. */
@Pipe({ name: 'truncate' })
export class TruncatePipe implements PipeTransform {
  transform(text: string | null | undefined, limit = 20, tail = '...'): string {
    // Counts whole characters, so that no emoji is cut in half.
    const characters = [...(text ?? '')];
    return characters.length > limit ? characters.slice(0, limit).join('') + tail : (text ?? '');
  }
}
