/**
 * Types a point for every comma in a number field. The field would drop the comma and turn 12,5 into 125, but it takes
 * a point on every phone.
 */
export const takeDecimalCommas = (): void =>
  document.addEventListener('beforeinput', event => {
    const field = event.target;
    if (event.data !== ',' || !event.cancelable || !(field instanceof HTMLInputElement) || field.type !== 'number')
      return;
    event.preventDefault();
    // `execCommand` is deprecated, but nothing else can type at the cursor of a number field.
    document.execCommand('insertText', false, '.');
  });
