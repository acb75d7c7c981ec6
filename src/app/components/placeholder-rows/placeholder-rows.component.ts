import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/**
 * Stands where rows will be: in a list, or with the class `cards` instead of cards. A slow phone works on the rows meanwhile,
 * so it is made of what costs nothing to draw.
 */
@Component({
  selector: 'placeholder-rows',
  template: `
    @for (row of rows; track row) {
      <div aria-hidden="true"><span></span><span></span></div>
    }
  `,
  styleUrl: './placeholder-rows.component.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PlaceholderRowsComponent {
  protected rows = [...Array(5).keys()];

  @Input() set count(count: number) {
    this.rows = [...Array(count).keys()];
  }
}
