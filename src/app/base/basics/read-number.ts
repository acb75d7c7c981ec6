import type { FormControl } from '@angular/forms';

/** Many a phone's number pad has a comma, which a text field keeps. The server wants a point. */
export function readNumber(control: FormControl<string | null>): void {
  if (control.value?.includes(',')) control.setValue(control.value.replace(',', '.'));
}
