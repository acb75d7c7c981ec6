import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { TimeoutError } from 'rxjs';
import { ApiFailureService, FormattedError } from './api-failure.service';
import { ApiMessageErrorService } from './api-message-error.service';

const UNREACHABLE = "Couldn't connect to the URL provided. Please check that the URL and domain are correct.";
const GENERAL = 'Error connecting to tarVEX';

const errors = (code: number) => ({ errors: [{ code, message: 'Server text' }, { message: 'More' }] });
const described = { _metadata: { description: 'No such job' } };
const handle = (status: number, error: object | null, fullError?: boolean) =>
  TestBed.inject(ApiFailureService).handleError(new HttpErrorResponse({ status, error }), fullError);

it.each<[number, object | null, string]>([
  [400, errors(102), GENERAL],
  [401, null, 'Access denied. Please try again.'],
  [401, { error: 'invalid_grant' }, "Sorry, we don't recognise that username/password. Please try again later."],
  [404, null, UNREACHABLE],
  [404, described, 'No such job'],
  [404, errors(102), 'Server text More'],
  [422, errors(102), 'Server text'],
  [422, described, GENERAL],
  [423, described, 'No such job'],
  [500, errors(102), 'Server error when trying to process your request. Please contact support.'],
])('a %i with %j reads "%s"', (status, body, text) => expect(handle(status, body)).toBe(text));

it('a request that took too long is said to be safe to repeat, with and without the full error', () => {
  const text = 'No answer from tarVEX. You can safely try again: nothing is done twice.';
  const errors = TestBed.inject(ApiMessageErrorService);
  for (const fullError of [true, false]) expect(errors.getReason(handle(0, new TimeoutError(), fullError))).toBe(text);
  expect(errors.getErrorMessageString(handle(0, null, true) as FormattedError)).toBe('You need to be online');
});

it.each<[number, object, number, string, string?]>([
  [401, { error: 'invalid_grant' }, 0, 'Access denied. Please try again.'],
  [404, errors(102), 102, 'Cost centre not found or does not exist in tarVEX.', 'Server text More'],
  [422, errors(11), 11, 'An unknown error has occurred. Error received: Server text', 'Server text More'],
  [422, errors(215), 215, GENERAL, 'Server text More'],
  [422, described, 0, GENERAL, 'No such job'],
  [422, { ...errors(11), ...described }, 11, 'No such job', 'Server text More'],
  [500, errors(0), 0, 'Server error when trying to process your request. Please contact support.'],
])('in full, a %i with %j has code %i and reads "%s"', (status, body, errorCode, message, said) =>
  expect(handle(status, body, true)).toEqual({ status, type: null, errorCode, errorMessage: message, message, said }),
);
