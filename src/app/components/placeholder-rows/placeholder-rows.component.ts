import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/**
 * Takes the place of rows that are still loading, or with the class `cards` of cards. Its plain elements cost nothing
 * to draw, because a slow phone is busy with the rows themselves.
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
