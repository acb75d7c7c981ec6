import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SafeHtmlPipe } from './safe-html.pipe';

@Component({
  template: '<div [innerHTML]="note | safeHtml"></div>',
  imports: [SafeHtmlPipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class NotePage {
  note?: string | null;
}

describe('SafeHtmlPipe', () => {
  const show = (note?: string | null): string => {
    const page = TestBed.createComponent(NotePage);
    page.componentInstance.note = note;
    page.detectChanges();
    return page.nativeElement.firstChild.innerHTML;
  };

  it('keeps a note as it was formatted', () => {
    const note =
      '<p style="color: red; text-align: center;">Beware of the <b>dog</b>, <a href="tel:555">call</a></p><ul><li>Gate</li></ul>';
    expect(show(note)).toBe(note);
    expect(show(null)).toBe('');
  });

  it('shows 10 pt as large as the text around the note, and other sizes in proportion', () => {
    const line = (style: string) => `<div style="${style}">Gate, font-size: 10pt;</div>`;
    expect(show(line('color: red; font-size: 10pt;'))).toBe(line('color: red;'));
    expect(show(line('color: red; font-size: 14pt;'))).toBe(line('color: red; font-size: 1.4rem;'));
  });

  it.each([
    ['a script', 'a<script>steal()</script>b', 'ab'],
    ['a handler', '<img src="x.png" onerror="steal()">', '<img src="x.png">'],
    ['a script address', '<a href="java\tscript:steal()">a</a>', '<a>a</a>'],
    ['a page as an address', '<a href="data:text/html,<script>steal()</script>">a</a>', '<a>a</a>'],
    ['a frame', '<iframe srcdoc="<script>steal()</script>"></iframe>a', 'a'],
    ['a drawing with a script', '<svg><g onload="steal()"></g></svg>a', 'a'],
    ['markup that changes when it is read again', '<math><mtext><table><mglyph><style><img src onerror=steal()>', ''],
    ['a login form', '<form action="https://evil.example"><input name="password">Log in</form>', 'Log in'],
    ['rules for the whole app', '<style>ion-app { display: none }</style>a', 'a'],
    ['a layer over the app', '<b style="position: fixed; inset: 0; color: red">a</b>', '<b style="color: red;">a</b>'],
    [
      'a margin that moves text over the app',
      '<b style="margin: -9px 0px 8pt">a</b>',
      '<b style="margin-right: 0px; margin-bottom: 8pt; margin-left: 0px;">a</b>',
    ],
    ['a style that calls home', '<b style="background-image: url(https://evil.example)">a</b>', '<b style="">a</b>'],
  ])('drops %s', (_, note, shown) => expect(show(note)).toBe(shown));
});
