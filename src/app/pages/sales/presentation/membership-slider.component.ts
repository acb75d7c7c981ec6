/*
 * Lays the offers out in a strip that scrolls sideways and reports each tick to the parent, which
 * owns the choice and hands it back through `chosen`. The dots below come from measuring the
 * rendered strip, so they are counted again on scrolling, on resizing the window and once after
 * the first positioning. The order is the parent's too: whatever comes first gets the asterisk.
 */
import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  Output,
  viewChild,
} from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { TranslatePipe } from '@ngx-translate/core';
import { Membership } from '../../../areas/customers/membership';

export interface PresentationMembership {
  membership: Membership;
  price: string;
  duration: string;
  /** Whether the customer already has this membership. */
  isExisting: boolean;
}

/** The memberships on offer, the best first. What doesn't fit comes with a swipe. */
@Component({
  selector: 'membership-slider',
  template: `
    <div class="slides" #slides (scroll)="count()">
      @for (offer of memberships; track offer; let isBest = $first) {
        <ion-checkbox
          labelPlacement="end"
          justify="start"
          [class.chosen]="offer === chosen"
          [name]="'membership-' + offer.membership.id"
          [checked]="offer === chosen"
          (ionChange)="toggled.emit({ offer, isChecked: $event.detail.checked })"
        >
          <b>{{ offer.membership.name }}{{ isBest ? ' *' : '' }}</b>
          <small>
            @if (offer.isExisting) {
              {{ 'Existing' | translate }}
            } @else {
              {{ 'Price' | translate }} {{ offer.price }}
            }
          </small>
        </ion-checkbox>
      }
    </div>
    @if (dots.length > 1) {
      <div class="dots" aria-hidden="true">
        @for (isShown of dots; track $index) {
          <i [class.shown]="isShown"></i>
        }
      </div>
    }
  `,
  styleUrl: './membership-slider.component.scss',
  imports: [IonCheckbox, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(window:resize)': 'count()' },
})
export class MembershipSliderComponent implements AfterViewInit {
  @Input({ required: true }) memberships: PresentationMembership[] = [];
  /**
   * Compared by identity, so it must be one of the objects in `memberships` and not an equal copy.
   */
  @Input() chosen?: PresentationMembership;

  @Output() readonly toggled = new EventEmitter<{ offer: PresentationMembership; isChecked: boolean }>();

  private readonly slides = viewChild.required<ElementRef<HTMLElement>>('slides');

  /** One dot for each position that the list can be swiped to. The value of the current one is true. */
  protected dots: boolean[] = [];

  /** Scrolls to the chosen membership. */
  ngAfterViewInit(): void {
    const { nativeElement } = this.slides();
    // Waits for the next turn, because changing `dots` within this hook would alter a binding that
    // Angular has just checked, which it reports as an error in development.
    setTimeout(() => {
      const at = this.memberships.findIndex(offer => offer === this.chosen);
      // The third offer with a step of 150 pixels scrolls to 300. Without a choice the index is
      // -1, which becomes 0, the start.
      nativeElement.scrollLeft = Math.max(0, at) * this.getStep();
      this.count();
    });
  }

  protected count(): void {
    const { clientWidth, scrollLeft, scrollWidth } = this.slides().nativeElement;
    const step = this.getStep();
    // With 600 pixels of content in a view of 300 and a step of 150, there are 300 / 150 + 1 = 3
    // places. Scrolled to 160, the second dot is shown. If everything fits, one place is left and
    // the template leaves out the dots.
    const places = Math.round((scrollWidth - clientWidth) / step) + 1;
    this.dots = Array.from({ length: places }, (_, place) => place === Math.round(scrollLeft / step));
  }

  private getStep(): number {
    // The distance between two neighbours includes the gap, which the width of one would miss. The
    // list must hold at least one offer.
    const [first, second] = this.slides().nativeElement.children as HTMLCollectionOf<HTMLElement>;
    return second ? second.offsetLeft - first.offsetLeft : first.offsetWidth;
  }
}
