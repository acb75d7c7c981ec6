import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';

/** Stands where rows will be: in a list, or with the class `cards` instead of cards. */
@Component({
  selector: 'placeholder-rows',
  template: `
    @for (row of rows; track row) {
      <ion-item aria-hidden="true">
        <ion-label>
          <h2><ion-skeleton-text animated /></h2>
          <p><ion-skeleton-text animated /></p>
        </ion-label>
      </ion-item>
    }
  `,
  styleUrl: './placeholder-rows.component.scss',
  imports: [IonItem, IonLabel, IonSkeletonText],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PlaceholderRowsComponent {
  protected rows = [...Array(5).keys()];

  @Input() set count(count: number) {
    this.rows = [...Array(count).keys()];
  }
}
