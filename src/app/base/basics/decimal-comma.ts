/** A number field drops the comma of the number pad, and 12,5 becomes 125. It takes the point everywhere. */
export const takeDecimalCommas = (): void =>
  document.addEventListener('beforeinput', event => {
    const field = event.target;
    if (event.data !== ',' || !event.cancelable || !(field instanceof HTMLInputElement) || field.type !== 'number')
      return;
    event.preventDefault();
    // Deprecated, but nothing else types at the cursor of such a field.
    document.execCommand('insertText', false, '.');
  });
