import { MessageConfiguration } from '../../base/basics/message-configuration';
import { Schedule } from '../time/schedule';
import { StockMaterialPostMessage } from './stock-material-message';

it('a finished job card goes to the job’s company with its signatures and addresses', () => {
  const entityObj = Object.assign(new Schedule(), {
    projectId: 1004,
    scheduleType: 3,
    date: '2026-03-05',
    clientSignature: 'data:image/png;base64,iVBORw0K',
    customerSignName: 'Ann Lee',
    customerSignCapturedTime: '14:05',
    materialUsed: [{ tarVEXId: 9, storageDeviceId: null, usedQty: 2, enterpriseQty: 2 }],
  });
  const make = (otherData: MessageConfiguration['otherData']) =>
    new StockMaterialPostMessage(null, { entityObj, entityType: 'stock-material', otherData });

  const message = make({ companyId: 2, emails: ['ann@mail.example'], isInvoicing: true, isStopWorkAndFinish: true });
  expect(message.buildFullURL()).toBe('companies/2/updateJobCard/?module=SE&appVersion=');
  expect(message).toMatchObject({ isTimeSheet: true, projectId: 1004, messageType: 'Job' });
  expect(message.body).toMatchObject({
    isInvoicing: 1,
    ToEmails: ['ann@mail.example'],
    IsStopWorkAndFinish: true,
    Materials: [{ ItemID: 9, StorageID: 0, Used: 0 }],
    ClientSignature: { Time: '14:05', Date: '2026-03-05', LocationContact: 'Ann Lee', Base64: 'iVBORw0K' },
    TechnicianSignature: null,
  });
  expect(make({ companyId: 2 }).body).toMatchObject({ isInvoicing: 0, ToEmails: [], IsStopWorkAndFinish: false });
});
