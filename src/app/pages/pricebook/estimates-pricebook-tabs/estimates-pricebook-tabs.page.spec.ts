import { TestBed } from '@angular/core/testing';
import { EventService } from '../../../base/basics/event.service';
import { ToastService } from '../../../base/basics/toast.service';
import { EstimatesPricebookTabsPage } from './estimates-pricebook-tabs.page';

it('says that an option lacks required data, and whether it was changed', () => {
  const presentToast = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ToastService, useValue: { presentToast } }] });
  TestBed.overrideTemplate(EstimatesPricebookTabsPage, '').createComponent(EstimatesPricebookTabsPage);
  const events = TestBed.inject(EventService);
  const required = 'Please ensure that all required data has been provided.';
  for (const [event, text] of [
    [undefined, required],
    ['EVENT_ESTIMATE_INVALID_DATA', `Option has been modified. ${required}`],
    ['EVENT_ESTIMATE_VALID_DATA', required],
  ] as const) {
    if (event) events.publish(event);
    events.publish('EVENT_ESTIMATE_INVALID_DATA_MESSAGE');
    expect(presentToast).toHaveBeenLastCalledWith(
      text,
      expect.objectContaining({ position: 'bottom', duration: 2000 }),
    );
  }
});
