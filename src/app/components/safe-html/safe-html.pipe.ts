import { Pipe, PipeTransform, inject } from '@angular/core';
import { DomSanitizer, SafeHtml } from '@angular/platform-browser';
import { sanitizeHtml } from '../../base/basics/sanitize-html';

/**
 * Shows notes and descriptions with their formatting: `[innerHTML]="note | safeHtml"`. Angular's own sanitising would
 * drop their colours, so this is the one place that tells it to trust markup, and only what the sanitiser gave.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(markup?: string | null): SafeHtml | null {
    return markup ? this.sanitizer.bypassSecurityTrustHtml(sanitizeHtml(markup)) : null;
  }
}
