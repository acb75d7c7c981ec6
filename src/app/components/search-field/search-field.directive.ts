import { Directive, ElementRef, Input, OnChanges, inject } from '@angular/core';

/**
 * Names a search field after its placeholder, for screen readers. Ionic calls every one "search text", in whatever
 * language.
 */
@Directive({ selector: 'ion-searchbar' })
export class SearchFieldDirective implements OnChanges {
  private readonly element = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  @Input() placeholder?: string;

  async ngOnChanges(): Promise<void> {
    const input = await this.element.getInputElement();
    input.ariaLabel = this.placeholder ?? null;
  }
}
