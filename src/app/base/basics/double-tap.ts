/**
 * Two taps within this time, in milliseconds, count as one. A hand in a glove often taps twice, and nobody reads any
 * sooner what has taken the place of a button.
 */
export const DOUBLE_TAP = 700;
/** The same where people tap on without reading, such as on the way back over several pages. */
export const QUICK_DOUBLE_TAP = 500;

/** Two taps that are less than this many pixels apart are at the same place. */
const SAME_PLACE = 24;

/**
 * Ignores the second tap of a double tap if it would hit something else than the first one did, such as a button of the
 * next page.
 */
export function ignoreSecondTaps(): void {
  let pointer: PointerEvent | undefined;
  let last: { click: MouseEvent; target: Element } | undefined;

  const isSecond = (click: MouseEvent, target: Element, isMouse: boolean) => {
    if (!last) return false;
    const pause = pauseBetween(last.target, target);
    // A mouse counts its clicks itself.
    return isMouse ? pause > 0 && click.detail > 1 : click.timeStamp - last.click.timeStamp < pause;
  };

  const check = (click: MouseEvent) => {
    // Only the first click after a touch is a tap. Labels, keys and code click as well.
    if (!pointer) return;
    const isMouse = pointer.pointerType === 'mouse';
    pointer = undefined;
    if (last && !follows(last.click, click)) last = undefined;
    const target = click.target as Element;
    if (isSecond(click, target, isMouse)) {
      click.preventDefault();
      click.stopImmediatePropagation();
      // While a page changes, a tap hits only what lies around the button. It still follows the tap on that button.
    } else last = { click, target: last && target.contains(last.target) ? last.target : target };
  };

  // The window hears of a tap before everything on the page.
  window.addEventListener('pointerdown', event => (pointer = event), { capture: true });
  window.addEventListener('click', check, { capture: true });
  // Whoever has scrolled in between taps what he has just brought there.
  window.addEventListener('pointercancel', () => (last = undefined), { capture: true });
}

/** Whether a tap comes right after another one, at the same place. */
const follows = (first: MouseEvent, second: MouseEvent): boolean =>
  second.timeStamp - first.timeStamp < DOUBLE_TAP &&
  Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) < SAME_PLACE;

/** For how many milliseconds after a tap another one at the same place is ignored. */
function pauseBetween(first: Element, second: Element): number {
  // Whoever invoices each job taps "Completed", and at once the switch for the invoice beneath it.
  if (first.closest('ion-action-sheet') && second.closest('ion-toggle')) return 350;
  // Whoever goes back several pages, or answers the questions of each morning, taps each as soon as it shows. What lies
  // beneath a sheet was there before it.
  const isQuick =
    first.closest('ion-action-sheet') || (first.closest('[data-quick]') && second.closest('[data-quick]'));
  if (isQuick) return QUICK_DOUBLE_TAP;
  return first.contains(second) || second.contains(first) ? 0 : DOUBLE_TAP;
}
