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
  'text-align',
  'text-decoration',
  'text-indent',
  'vertical-align',
  'width',
  ...['top', 'right', 'bottom', 'left'].flatMap(side => [`border-${side}`, `margin-${side}`, `padding-${side}`]),
];

const purify = DOMPurify(window);

// Keeps only the styles that format a text. Others could load something from an address or cover parts of the app.
purify.addHook('afterSanitizeAttributes', element => {
  if (!element.hasAttribute('style')) return;
  const { style } = element as HTMLElement;
  const kept = document.createElement('div').style;
  for (const name of SAFE_STYLES) {
    const value = style.getPropertyValue(name);
    // A negative margin could cover what stands next to the text, too.
    if (value && !(name.startsWith('margin') && value.includes('-'))) kept.setProperty(name, value);
  }
  element.setAttribute('style', kept.cssText);
});

/** The server's markup without scripts, frames and form fields. */
export const sanitizeHtml = (markup: string): string =>
  purify.sanitize(markup, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  });
