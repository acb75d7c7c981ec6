import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { pressBackButton } from '../../../testing/press-back-button';
import { PageHeaderComponent } from './page-header.component';

const goBack = vi.fn();

@Component({
  template: '<ion-header heading="Quote" (back)="goBack()" />',
  imports: [PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class PageThatAsksFirst {
  readonly goBack = goBack;
}

it('the phone’s back button asks what the arrow asks, but not for a page that lies beneath another one', () => {
  const address = vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/quote');
  const fixture = TestBed.createComponent(PageThatAsksFirst);
  fixture.detectChanges();
  pressBackButton();
  expect(goBack).toHaveBeenCalledOnce();

  address.mockReturnValue('/quote-item');
  pressBackButton();
  expect(goBack).toHaveBeenCalledOnce();
});
