import { fromServer } from '../store/from-server';
import { MobileSecurityGroup } from './mobile-security-group';

describe('a security group', () => {
  it('made from nothing allows everything and restricts nothing', () => {
    const { general, serviceGeneral, serviceQuotes } = new MobileSecurityGroup();
    expect(general.getViewPricing()).toBe(1);
    expect(general.getHideArchivedJobsFromScheduleView()).toBe(0);
    expect(serviceGeneral.getStorageDeviceAccess()).toBe(0);
    expect(serviceQuotes.getAllowAssigningQuotesToOthers()).toBe(1);
  });

  it('allows a missing right in the general group alone', () => {
    const group = fromServer(MobileSecurityGroup, {
      general: { allowJobSearch: 0 },
      serviceGeneral: { editJobDesc: 1 },
      serviceQuotes: null,
    });
    const stored = new MobileSecurityGroup(JSON.parse(JSON.stringify(group)));
    for (const { general, serviceGeneral, serviceQuotes } of [group, stored]) {
      expect(general.getAllowJobSearch()).toBe(0);
      expect(general.getViewPricing()).toBe(1);
      expect(serviceGeneral.getEditJobDesc()).toBe(1);
      expect(serviceGeneral.getAllowEmailJobCard()).toBeFalsy();
      expect(serviceQuotes.getAllowQuoteSearch()).toBe(1);
    }
  });
});
