import { TestBed } from '@angular/core/testing';
import { NavParamsService } from './nav-params.service';

describe('NavParamsService', () => {
  it('tells a parameter that was never set from one that is null', () => {
    const service = TestBed.inject(NavParamsService);
    service.navParams = { asset: { id: 1 } };
    service.reset('asset');
    expect(service.get('asset', 'default')).toBeNull();
    expect(service.get('schedule', null)).toBeNull();
    expect(() => service.get('schedule')).toThrow('Required param for the page is not set.');
  });
});
