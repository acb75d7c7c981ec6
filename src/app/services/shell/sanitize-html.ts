import DOMPurify from 'dompurify';

const SAFE_STYLES = [
  'color',
  'background-color',
  'border',
  'border-collapse',
  'font-family',
  'font-size',
  'font-style',
  'font-weight',
  'line-height',
  'list-style-type',
  'margin-left',
  'padding-left',
  'text-align',
  'text-decoration',
  'vertical-align',
  'width',
];

const purify = DOMPurify(window);

// A style could fetch an address or lay itself over the app; only what formats a text stays.
purify.addHook('afterSanitizeAttributes', element => {
  if (!element.hasAttribute('style')) return;
  const { style } = element as HTMLElement;
  const kept = SAFE_STYLES.filter(name => style.getPropertyValue(name));
  element.setAttribute('style', kept.map(name => `${name}: ${style.getPropertyValue(name)}`).join('; '));
});

/** The server's markup without anything that runs, loads a frame or asks for an entry. */
export const sanitizeHtml = (markup: string): string =>
  purify.sanitize(markup, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  });
