import { Pipe, PipeTransform, inject } from '@angular/core';
import { DomSanitizer, SafeHtml } from '@angular/platform-browser';
import { sanitizeHtml } from '../../base/basics/sanitize-html';

/**
 * Fits the text sizes of a note to the screen: 10 pt, the usual size on paper, becomes that of the text around it. All
 * sizes grow with the phone's text size.
 */
const forScreens = (markup: string): string =>
  markup.replace(/ style="[^"]*"/g, style =>
    style.replace(/ ?font-size: ([\d.]+)pt;?/g, (_, size) => (size === '10' ? '' : ` font-size: ${size / 10}rem;`)),
  );

/**
 * Shows notes and descriptions with their formatting: `[innerHTML]="note | safeHtml"`. Angular's own sanitiser would
 * drop their colours. So this is the one place that tells Angular to trust markup, after `sanitizeHtml` has cleaned it.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(markup?: string | null): SafeHtml | null {
    return markup ? this.sanitizer.bypassSecurityTrustHtml(forScreens(sanitizeHtml(markup))) : null;
  }
}
