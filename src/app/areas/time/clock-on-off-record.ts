import { local, model, text, uuid } from '../../base/store/model';

/** One clock-on or clock-off of the technician, on its way to the server. */
export class ClockOnOffRecord extends model({
  id: uuid(),
  clockOnTime: text('ClockOnTime', null),
  clockOffTime: text('ClockOffTime', null),
  defaultCompanyId: local<number>(),
  moduleName: local<string>(),
}) {
  getTarVEXId(): null {
    return null;
  }
}
