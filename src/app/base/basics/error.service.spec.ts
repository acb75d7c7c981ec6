import { TestBed } from '@angular/core/testing';
import { ErrorService } from './error.service';
import { ErrorEntry } from './errors';
import { LogService } from './log.service';

describe('ErrorService', () => {
  it('logs an error, or that it is missing, and throws nothing', () => {
    const err = vi.spyOn(TestBed.inject(LogService), 'err');
    const service = TestBed.inject(ErrorService);
    const table: Record<string, ErrorEntry | undefined> = service.errors;
    service.throw(table['NoRefreshToken'], { location: 'here' });
    service.throw(table['NoSuchEntry'], { location: 'there' });
    expect(err.mock.calls).toEqual([
      [
        'e-007-007-000 - [AuthService - refreshAccessToken$] No refresh token',
        { error: service.errors.NoRefreshToken, details: [{ location: 'here' }] },
      ],
      [
        'e-007-000-000 - [ErrorService - throw] falsy parameter passed to method',
        {
          error: service.errors.ParameterIsFalsy,
          details: [{ parameters: { error: undefined, details: [{ location: 'there' }] } }],
        },
      ],
    ]);
  });
});
