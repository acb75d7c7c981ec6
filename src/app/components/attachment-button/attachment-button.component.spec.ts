import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { Asset } from '../../areas/assets/asset';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { Attachment } from '../../areas/files/attachment';
import { AttachmentDBService } from '../../areas/files/attachment-db.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ObservableService } from '../../base/basics/observable.service';
import { NetworkService } from '../../base/device/network.service';
import { AttachmentButtonComponent } from './attachment-button.component';

describe('AttachmentButtonComponent', () => {
  let isOnline: boolean;
  const navigateForward = vi.fn();

  beforeEach(() => {
    isOnline = false;
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        { provide: NetworkService, useFactory: () => ({ isOnline$: of(isOnline), showOfflineToast: () => {} }) },
        { provide: NavController, useValue: { navigateForward } },
      ],
    });
  });

  const store = (...owners: [type: string, id: number | string][]) =>
    TestBed.inject(AttachmentDBService).store(
      owners.map(([type, id], index) => Object.assign(new Attachment(), { type, id, tempName: `f${index}` })),
      true,
    );

  function show(inputs: Partial<AttachmentButtonComponent>) {
    const fixture = TestBed.createComponent(AttachmentButtonComponent);
    Object.assign(fixture.componentInstance, inputs);
    fixture.autoDetectChanges();
    const host: HTMLElement = fixture.nativeElement;
    return {
      shows: (text: string) => vi.waitFor(() => expect(host.textContent!.replace(/\s+/g, ' ').trim()).toBe(text)),
      tap: () => host.querySelector('ion-button')!.click(),
    };
  }

  it('counts the files of an asset under its local id and its new server id, and those of its type', async () => {
    await TestBed.inject(AssetDBService).store(Object.assign(new Asset(), { id: 'new', tarVEXId: 901 }));
    await store(['assets', 'new'], ['assets', 901], ['assetTypes', 3], ['jobs', 901]);
    const button = show({ typeOfAttachment: 'assets', id: 'new', additionalObject: { assetTypeID: 3 } });
    await button.shows('Attachments 3');
    await store(['assets', 901]);
    TestBed.inject(NgZone).run(() => TestBed.inject(ObservableService).updateAttachmentLength.next());
    await button.shows('Attachments 4');
  });

  it('does not take a quote for the job with the same number', async () => {
    await store(['jobs', 12], ['jobs', 12], ['quotes', 12]);
    const params = TestBed.inject(NavParamsService);
    params.navParams = { projectInfo: 'that of the page' };
    const additionalObject = { isQuote: true, siteId: 7 };
    const button = show({ typeOfAttachment: 'jobs', tarVEXId: 12, additionalObject });
    await button.shows('Attachments 1');
    button.tap();
    expect(navigateForward).toHaveBeenCalledWith('/common-attachments');
    const handedOver = { projectInfo: 'that of the page', type: 'quotes', tarVEXId: 12, additionalObject };
    expect(params.navParams).toMatchObject(handedOver);
  });

  it('keeps the stored files of an asset if only one of its two lists arrives', async () => {
    isOnline = true;
    await store(['assets', 901], ['assetTypes', 3]);
    const inputs = { typeOfAttachment: 'assets', tarVEXId: 901, additionalObject: { assetTypeID: 3 } } as const;
    const nothing = { Attachments: [], AttachmentFolders: [], AttachmentIds: {} };
    const failing = show(inputs);
    (await nextRequest('attachmentType=assets&attachmentID=901&module=SE')).flush(nothing);
    refuse(await nextRequest('attachmentType=assetTypes&attachmentID=3&module=SE'), 500);
    await failing.shows('Attachments 2');

    const mended = show(inputs);
    (await nextRequest('attachmentType=assets&attachmentID=901&module=SE')).flush(nothing);
    const guide = { ID: 3, Type: 'assetTypes', TempName: 'f1', Name: 'Guide.pdf' };
    const list = { ...nothing, Attachments: [guide] };
    (await nextRequest('attachmentType=assetTypes&attachmentID=3&module=SE')).flush(list);
    await mended.shows('Attachments 1');
  });
});
