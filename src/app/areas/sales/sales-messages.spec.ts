import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { RequestMethod } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { entityTypeOf, messageClassOf } from '../../message-classes';
import { Address } from '../customers/address';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { Zone } from '../customers/zone';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { SalesProject } from './sales-project';

/** A quote with two options: one in a variation, the other in a section of the quote itself. */
const quote = (more: ServerRecord = {}, isQuote = true) => {
  const project = fromServer(SalesProject, {
    Id: 7,
    Sections: [
      { Id: 1, SectionName: 'Later wishes', IsVariation: true, CostCenters: [{ Id: 11, Name: 'Sink' }] },
      {
        Id: 2,
        CostCenters: [
          {
            Id: 21,
            SetupCostCenterId: 103,
            Name: 'Drain',
            Type: 'Optional',
            LabourTaxCodeId: 5,
            Catalogs: [{ Id: 31, Qty: 2, IsAddOnApplied: true, StockItem: { Id: 310 } }],
            Prebuilds: [{ Id: 32, Qty: 1, PrebuildItem: { Id: 320 } }],
            OneOffs: [{ Id: 33, Qty: 3, Description: 'Skip', SellPrice: 80, IsMaterial: true, SalesTaxCode: 1 }],
            Labors: [{ Id: 34, Qty: 1.5, LaborTypeId: 340, SalesTaxCode: 1, IsAutoCalculated: true }],
            Memberships: [{ MembershipId: 35, SalesTaxCodeId: 1 }],
          },
        ],
      },
    ],
    ...more,
  });
  project.isQuote = isQuote;
  return project;
};
const make = (method: RequestMethod, configuration: MessageConfiguration) =>
  new (messageClassOf(entityTypeOf(configuration.entityObj)!, method)!)(null, configuration);

beforeEach(() => (UserService.appVersion = '11.0.0'));

describe('a sales write goes', () => {
  const project = quote();
  const [sink, drain] = project.getProjectCostCenters();
  const inDrain = (entityObj: object) => ({ entityObj, projectObj: project, costCenterObj: drain });
  const optionPath = '/quotes/7/sections/2/costCenters';

  it.each<[string, RequestMethod, MessageConfiguration, string]>([
    [
      'with a new job to the jobs',
      'post',
      { entityObj: quote({ Id: 0 }, false) },
      '/jobs/?module=SA&appVersion=11.0.0',
    ],
    [
      'with a changed quote to the address of that quote',
      'patch',
      { entityObj: project },
      '/quotes/7?module=SA&appVersion=11.0.0',
    ],
    [
      'with a new option below the first section that is no variation',
      'post',
      { entityObj: new CostCenter(), projectObj: project },
      `${optionPath}/?module=SA&appVersion=11.0.0`,
    ],
    [
      'with a changed option to where it stands',
      'patch',
      { entityObj: sink, projectObj: project },
      '/quotes/7/sections/1/costCenters/11?module=SA&appVersion=11.0.0',
    ],
    [
      'with an option that was taken out to where it stood',
      'delete',
      { entityObj: drain, projectObj: quote({ Sections: [{ Id: 1 }, { Id: 2 }] }) },
      `${optionPath}/21?module=SA&appVersion=11.0.0`,
    ],
    [
      'with an option that nobody knows below the first section',
      'patch',
      { entityObj: fromServer(CostCenter, { Id: 99 }), projectObj: project },
      '/quotes/7/sections/1/costCenters/99?module=SA&appVersion=11.0.0',
    ],
    [
      'with a new item to its list',
      'post',
      inDrain(new CostCenterCatalogItem()),
      `${optionPath}/21/catalogs/?module=SA`,
    ],
    [
      'with a changed item to the address of that item',
      'patch',
      inDrain(drain.prebuilds[0]),
      `${optionPath}/21/prebuilds/32?module=SA`,
    ],
    [
      'with a deleted item to the address of that item',
      'delete',
      inDrain(drain.oneOffs[0]),
      `${optionPath}/21/oneOffs/33?module=SA`,
    ],
    ['nowhere with an item that its list lacks', 'patch', inDrain(fromServer(CostCenterCatalogItem, { Id: 9 })), ''],
    [
      'with changed labour to the address of that labour',
      'patch',
      inDrain(drain.labors[0]),
      `${optionPath}/21/labors/34?module=SA`,
    ],
    [
      'with a company to the companies',
      'post',
      { entityObj: fromServer(Customer, { IsCompany: true }) },
      '/customers/companies/?module=SA',
    ],
  ])('%s', (_, method, configuration, url) => expect(make(method, configuration).url).toBe(url));
});

describe('a sales write says', () => {
  const project = quote({ Id: 0, DateIssued: '2026-03-02', RequestNo: 'Bathroom', OrderNo: '' });
  const [, drain] = project.getProjectCostCenters();
  const member = fromServer(Customer, { Id: 4, ActiveMembership: { Id: 8, ExpiryDate: '2999-12-31' } });
  const items = {
    Catalogs: [{ StockItem: 310, Total: { Qty: 2 }, IsAddOnApplied: true }],
    Prebuilds: [{ PrebuildItem: 320, Total: { Qty: 1 }, IsAddOnApplied: false }],
    OneOffs: [{ Type: 'Material', Description: 'Skip', SellPrice: 80, SalesTaxCode: 1, Total: { Qty: 3 } }],
    Labors: [{ LaborType: 340, IsAutoCalculated: true, SalesTaxCode: 1, Total: { Qty: 1.5 } }],
    Memberships: { MembershipId: 35, SalesTaxCodeId: 1 },
  };

  it('all of a new quote, and leaves out what is empty', () => {
    const { body } = make('post', { entityObj: project, customerObj: member, siteObj: fromServer(Site, { Id: 5 }) });
    const none = { CostCenter: 0, Type: '', Catalogs: [], Prebuilds: [], OneOffs: [], Labors: [] };
    expect(body).toEqual({
      CustomerId: 4,
      SiteId: 5,
      MembershipId: -1,
      DateIssued: '2026-03-02',
      RequestNo: 'Bathroom',
      SalespersonId: 0,
      Sections: [
        { Description: 'Later wishes', CostCenters: [{ ...none, Name: 'Sink' }] },
        {
          Description: '',
          CostCenters: [{ CostCenter: 103, Name: 'Drain', Type: 'Optional', LabourTaxCodeId: 5, ...items }],
        },
      ],
    });
  });

  it('no membership of the customer that was not chosen', () => {
    const customerObj = fromServer(Customer, { Id: 4, ActiveMembership: { Id: 8, ExpiryDate: '2999-12-31' } });
    expect(make('post', { entityObj: quote({ Id: 0 }), customerObj }).body).toMatchObject({ MembershipId: -1 });
  });

  it('only what is selected of a job, with its service fee in place of pre-builds', () => {
    const job = quote({ Id: 0 }, false);
    job.serviceFeeId = 77;
    Object.assign(job.getProjectCostCenters()[1], { isSelected: true, serviceFeesApplied: true });
    const { Sections, MembershipId } = make('post', { entityObj: job }).body as ServerRecord;
    expect(MembershipId).toBe(-1);
    expect(Sections.map(({ CostCenters }: ServerRecord) => CostCenters.length)).toEqual([0, 1]);
    expect(Sections[1].CostCenters[0]).toMatchObject({
      Prebuilds: [{ PrebuildItem: 77, Total: { Qty: 1 }, IsAddOnApplied: false }],
    });
  });

  it.each<[string, RequestMethod, MessageConfiguration, object]>([
    [
      'that the membership of a project is gone',
      'patch',
      { entityObj: quote({ MembershipId: 8, Notes: 'Ring first' }) },
      { Description: '', Notes: 'Ring first', MembershipId: -1 },
    ],
    [
      'what an option is called, also when that is nothing',
      'patch',
      { entityObj: new CostCenter(), projectObj: quote({}, false) },
      { Name: '', Description: '' },
    ],
    [
      'nothing of what an item was made from when it changes',
      'patch',
      { entityObj: drain.catalogs[0], projectObj: project, costCenterObj: drain },
      { Total: { Qty: 2 }, IsAddOnApplied: true },
    ],
    [
      'both names of a person and no empty number',
      'post',
      { entityObj: fromServer(Customer, { GivenName: 'Ann', FamilyName: 'Lee', Phone: '07 5550 0100' }) },
      { GivenName: 'Ann', FamilyName: 'Lee', Phone: '07 5550 0100', Address: expect.any(Object) },
    ],
    [
      'where a new site is',
      'post',
      {
        entityObj: fromServer(Site, { Name: 'Depot', Address: { City: 'Manly', PostalCode: '4179' } }),
        zoneObj: fromServer(Zone, { Id: 4 }),
      },
      {
        Name: 'Depot',
        Zone: 4,
        Address: { Address: '', City: 'Manly', State: '', PostalCode: '4179', Country: '' },
      },
    ],
    [
      'the state that was typed because the company doesn’t offer it',
      'post',
      {
        entityObj: Object.assign(new Site(), {
          addressDetails: Object.assign(new Address(), { state: 'Other', otherState: 'Norfolk Island' }),
        }),
      },
      { Name: '', Address: expect.objectContaining({ State: 'Norfolk Island' }) },
    ],
  ])('%s', (_, method, configuration, body) => expect(make(method, configuration).body).toEqual(body));

  it('the notes of a site at once, for the job that they were written on', () => {
    const entityObj = Object.assign(new Site(), { id: '501', tarVEXId: 1004, siteNotes: 'Dog', moduleName: 'SE' });
    expect(make('patch', { entityObj })).toMatchObject({
      url: '/sites/501?module=SE',
      body: { SiteNotes: 'Dog' },
      isTimeSheet: true,
      projectId: 1004,
      messageType: 'Job',
    });
    expect(make('post', { entityObj: new Site() })).toMatchObject({ isTimeSheet: false, projectId: null });
  });

  it('the module of its record, whatever was worked on last', () => {
    UserService.moduleName = 'QS';
    const moduleNames = [project, drain].map(entityObj => make('patch', { entityObj, projectObj: project }).moduleName);
    UserService.moduleName = '';
    expect(moduleNames).toEqual(['SA', 'SA']);
  });
});

describe.each([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('in %s', (_, withStore) => {
  let messages: ApiMessageDbService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: withStore() });
    messages = TestBed.inject(ApiMessageDbService);
  });

  /** Queues each message by itself. */
  async function queue(...writes: [RequestMethod, object, CostCenter?][]): Promise<void> {
    for (const [method, entityObj, costCenterObj] of writes)
      await messages.storeMessages([make(method, { entityObj, projectObj: project, costCenterObj })]);
  }
  const queued = async () => (await messages.get()).map(({ apiType, entityType }) => `${apiType} ${entityType}`);

  const project = quote();
  const [, drain] = project.getProjectCostCenters();
  const itemOf = (Id: number): CostCenterItem => fromServer(CostCenterCatalogItem, { Id });

  it('leaving a quote in Service drops what was changed in it there, and nothing else', async () => {
    const other = quote({ Id: 71 });
    const write = (projectObj: SalesProject, moduleName: string) => {
      const entityObj = Object.assign(new CostCenter(), { moduleName });
      return make('post', { entityObj, projectObj });
    };
    await messages.storeMessages([write(project, 'QS'), write(project, 'SA'), write(other, 'QS')]);
    // Opened again, the quote has another local id.
    await messages.clearQuotesInServiceMessages(quote());
    expect((await messages.get()).map(({ moduleName, url }) => `${moduleName} ${url.split('/')[2]}`)).toEqual([
      'SA 7',
      'QS 71',
    ]);
  });

  it('an item that the server never saw leaves nothing behind', async () => {
    const [fresh, known] = [itemOf(0), itemOf(5)];
    await queue(['post', fresh, drain], ['patch', known, drain], ['delete', fresh, drain], ['delete', known, drain]);
    expect(await queued()).toEqual(['delete catalogue-item']);
  });

  it('a quote is sent as it was last, from the address and with the customer that it had', async () => {
    const fresh = quote({ Id: 0 });
    const customerObj = fromServer(Customer, { FamilyName: 'Lee' });
    await messages.storeMessages([make('post', { entityObj: fresh })]);
    fresh.notes = 'Ring first';
    const message = make('post', { entityObj: fresh, customerObj });
    await messages.storeMessages([message]);
    fresh.notes = 'Too late';
    const [stored, ...others] = await messages.get();
    expect(others).toEqual([]);
    expect(stored).toMatchObject({ id: message.id, url: message.url, body: { Notes: 'Ring first' } });
    expect((stored.entity as ServerRecord)['customerObj'].getFullName()).toBe(' Lee');
  });

  it('a waiting item is stored with the id of its project, not with the whole project', async () => {
    const message = make('patch', { entityObj: drain.catalogs[0], projectObj: project, costCenterObj: drain });
    await messages.storeMessages([message]);
    const [{ entity, ...stored }] = await messages.getRecordsBySqlQuery({});
    expect(stored).toMatchObject({ url: message.url, body: message.body });
    expect(entity).toMatchObject({ projectId: project.id, costCenterId: drain.id });
    expect(JSON.stringify(entity)).not.toContain('Skip');
  });

  it('the notes of a site wait once for each job', async () => {
    const notes = (tarVEXId: number) =>
      make('patch', { entityObj: Object.assign(new Site(), { id: '501', tarVEXId }) });
    await messages.storeMessages([notes(1004)]);
    await messages.storeMessages([notes(1005)]);
    await messages.storeMessages([notes(1004)]);
    expect((await messages.get()).map(({ projectId }) => projectId)).toEqual([1005, 1004]);
  });
});
