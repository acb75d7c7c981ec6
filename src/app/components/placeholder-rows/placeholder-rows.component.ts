import { ChangeDetectionStrategy, Component } from '@angular/core';

/**
 * Stands where rows will be: in a list, or with the class `cards` instead of cards. A slow phone works on the rows meanwhile,
 * so it is made of what costs nothing to draw.
 */
@Component({
  selector: 'placeholder-rows',
  template: `
    @for (row of [1, 2, 3, 4, 5]; track row) {
      <div aria-hidden="true"><span></span><span></span></div>
    }
  `,
  styleUrl: './placeholder-rows.component.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PlaceholderRowsComponent {}
