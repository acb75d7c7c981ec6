import type { FormControl } from '@angular/forms';

/**
 * Replaces a decimal comma by a point, as the server wants it. Many phones have a comma on the number pad, and a text
 * field keeps it.
 */
export function readNumber(control: FormControl<string | null>): void {
  if (control.value?.includes(',')) control.setValue(control.value.replace(',', '.'));
}
