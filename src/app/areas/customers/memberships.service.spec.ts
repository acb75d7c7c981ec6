import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { withSqlite } from '../../../testing/local-store';
import { fromServer } from '../../base/store/from-server';
import { Membership } from './membership';
import { MembershipsService } from './memberships.service';

it.each([
  [1, 'Month', '1 Monat'],
  [2, 'Month', '2 Monate'],
  [0, 'Week', '0 Weeks'],
  [3, 'Day', '3 '],
])('a membership of %i %s lasts "%s"', (DurationNumber, DurationValue, text) => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  TestBed.inject(TranslateService).setTranslation('de', { Month: 'Monat', Months: 'Monate' });
  TestBed.inject(TranslateService).use('de');
  const membership = fromServer(Membership, { DurationNumber, DurationValue });
  expect(TestBed.inject(MembershipsService).getFullDuration(membership)).toBe(text);
});
