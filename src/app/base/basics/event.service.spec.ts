import { TestBed } from '@angular/core/testing';
import { EventService } from './event.service';

describe('EventService', () => {
  it('tells everybody who listens before `publish` returns, and nobody who comes later', () => {
    const service = TestBed.inject(EventService);
    const heard: string[] = [];
    service.events.EVENT_BROWSER_LAUNCH.subscribe(url => heard.push(`first ${url}`));
    service.events.EVENT_BROWSER_LAUNCH.subscribe(url => heard.push(`second ${url}`));
    service.publish('EVENT_BROWSER_LAUNCH', '/terms');
    service.events.EVENT_BROWSER_LAUNCH.subscribe(url => heard.push(`late ${url}`));
    expect(heard).toEqual(['first /terms', 'second /terms']);
  });
});
