import { TestBed } from '@angular/core/testing';
import { DateFormatPipe } from './date-format.pipe';

it('shows a date, and never today for one that is missing', () => {
  TestBed.configureTestingModule({ providers: [DateFormatPipe] });
  const pipe = TestBed.inject(DateFormatPipe);
  expect([pipe.transform('2030-03-03'), pipe.transform(null), pipe.transform('')]).toEqual(['03 March 2030', '', '']);
});
