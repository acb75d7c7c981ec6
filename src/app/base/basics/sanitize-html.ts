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

// A style could fetch an address or lay itself over the app; only what formats a text stays.
purify.addHook('afterSanitizeAttributes', element => {
  if (!element.hasAttribute('style')) return;
  const { style } = element as HTMLElement;
  const kept = document.createElement('div').style;
  for (const name of SAFE_STYLES) {
    const value = style.getPropertyValue(name);
    // A negative margin would lay it over what stands beside it, too.
    if (value && !(name.startsWith('margin') && value.includes('-'))) kept.setProperty(name, value);
  }
  element.setAttribute('style', kept.cssText);
});

/** The server's markup without anything that runs, loads a frame or asks for an entry. */
export const sanitizeHtml = (markup: string): string =>
  purify.sanitize(markup, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  });
