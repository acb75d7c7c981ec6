import { Pipe, PipeTransform, inject } from '@angular/core';
import { DomSanitizer, SafeHtml } from '@angular/platform-browser';
import { sanitizeHtml } from '../../base/basics/sanitize-html';

/**
 * Notes are written for paper, where 10 pt is the usual size. Here that is the size of the text around them, and the others
 * grow with the phone's text size.
 */
const forScreens = (markup: string): string =>
  markup.replace(/ style="[^"]*"/g, style =>
    style.replace(/ ?font-size: ([\d.]+)pt;?/g, (_, size) => (size === '10' ? '' : ` font-size: ${size / 10}rem;`)),
  );

/**
 * Shows notes and descriptions with their formatting: `[innerHTML]="note | safeHtml"`. Angular's own sanitising would
 * drop their colours, so this is the one place that tells it to trust markup, and only what the sanitiser gave.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(markup?: string | null): SafeHtml | null {
    return markup ? this.sanitizer.bypassSecurityTrustHtml(forScreens(sanitizeHtml(markup))) : null;
  }
}
