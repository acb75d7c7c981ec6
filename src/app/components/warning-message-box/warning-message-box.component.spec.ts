import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { NetworkService } from '../../base/device/network.service';
import { WarningMessageBoxComponent } from './warning-message-box.component';

it('warns on a page that was opened without a signal, even if the signal comes back', async () => {
  const isOnline$ = new BehaviorSubject(true);
  TestBed.configureTestingModule({ providers: [{ provide: NetworkService, useValue: { isOnline$ } }] });
  const open = async () => {
    const fixture = TestBed.createComponent(WarningMessageBoxComponent);
    fixture.autoDetectChanges();
    await fixture.whenStable();
    return () => {
      fixture.detectChanges();
      return fixture.nativeElement.textContent.trim();
    };
  };
  const fresh = await open();
  isOnline$.next(false);
  const old = await open();
  isOnline$.next(true);
  expect([fresh(), old()]).toEqual(['', expect.stringContaining('may be outdated')]);
});
