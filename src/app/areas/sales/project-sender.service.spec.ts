import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { fromServer } from '../../base/store/from-server';
import { Customer } from '../customers/customer';
import { CustomersService } from '../customers/customers.service';
import { Site } from '../customers/site';
import { SitesService } from '../customers/sites.service';
import { ProjectSenderService } from './project-sender.service';
import { ProjectsService } from './project.service';
import { wholeProject } from './sale-changes';
import { SalesProject } from './sales-project';

const presentToast = vi.fn();
let messages: ApiMessageDbService;
let projects: ProjectsService;
let sender: ProjectSenderService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  presentToast.mockClear();
  TestBed.configureTestingModule({
    providers: [withServer(), withoutLoader, { provide: ToastService, useValue: { presentToast } }],
  });
  messages = TestBed.inject(ApiMessageDbService);
  projects = TestBed.inject(ProjectsService);
  sender = TestBed.inject(ProjectSenderService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

/** Two quotes for a customer and a site that all were made on the device. */
async function makeQuotes(): Promise<SalesProject[]> {
  const customer = fromServer(Customer, { FamilyName: 'Lee' });
  const site = Object.assign(new Site(), { newCustomerId: customer.id });
  await TestBed.inject(CustomersService).store(customer);
  await TestBed.inject(SitesService).store(site);
  const quotes = [1, 2].map(() => {
    const quote = fromServer(SalesProject, {
      Sections: [{ CostCenters: [{ Name: 'Sink', Type: 'Optional' }, { Type: 'Primary' }] }],
    });
    return Object.assign(quote, { isQuote: true, draft: true, customerDetails: customer, siteDetails: site });
  });
  await projects.store(quotes);
  const queue = TestBed.inject(ApiMessageService);
  await queue.createMessage([{ entityObj: customer }, { entityObj: site }, ...quotes.map(wholeProject)]);
  return projects.get();
}

const nextProject = () => nextRequest('/quotes/?module=SA&appVersion=');
const answer = { Id: 7, Sections: [{ Id: 70, CostCenters: [{ Id: 71 }, { Id: 72 }] }] };
const infoOf = ({ request }: TestRequest) => JSON.parse(request.headers.get('X-Additional-Info')!);

/** The customer first, then his site: the quote names them by their new ids. */
async function sendWithNewCustomer(quote: SalesProject): Promise<void> {
  const isSent = sender.sendProjectMessage(quote);
  (await nextRequest('/customers/individuals/?module=SA')).flush({ Id: 4 });
  (await nextRequest('/sites/?module=SA')).flush({ Id: 5 });
  const request = await nextProject();
  expect(request.request.body).toMatchObject({ CustomerId: 4, SiteId: 5 });
  request.flush(answer);
  expect(await isSent).toBe(true);
}

it('a new customer, its site and the quote arrive in turn, and the next quote needs only itself', async () => {
  const [first] = await makeQuotes();
  await sendWithNewCustomer(first);

  const [stored, second] = await projects.get();
  expect(stored).toMatchObject({ id: first.id, tarVEXId: 7, draft: true, sections: [{ tarVEXId: 70 }] });
  expect(stored.getProjectCostCenters().map(({ tarVEXId }) => tarVEXId)).toEqual([71, 72]);
  expect(await TestBed.inject(CustomersService).get()).toMatchObject([{ tarVEXId: 4 }]);
  expect(await TestBed.inject(SitesService).get()).toMatchObject([{ tarVEXId: 5, clientIds: [4] }]);
  expect((await messages.get()).map(({ entityId }) => entityId)).toEqual([second.id]);

  const isSecondSent = sender.sendProjectMessage(second);
  const next = await nextProject();
  expect(next.request.body).toMatchObject({ CustomerId: 4, SiteId: 5 });
  next.flush({ Id: 8 });
  expect(await isSecondSent).toBe(true);
  expect(await messages.getCount()).toBe(0);
});

it('a new customer outlasts the quote that he was made for, and arrives with the next', async () => {
  const [discarded, next] = await makeQuotes();
  await TestBed.inject(ApiMessageService).deleteProjectMessages(discarded);
  await projects.deleteById(discarded.id);
  await sendWithNewCustomer(next);
  expect(await messages.getCount()).toBe(0);
});

it('a second tap makes no second quote, and the new quote is stored here even if only a form had it', async () => {
  const quote = Object.assign(new SalesProject(), { isQuote: true });
  const areSent = Promise.all([quote, quote].map(one => sender.sendProjectMessage(one)));
  (await nextProject()).flush(answer);
  expect(await areSent).toEqual([true, true]);
  expect(await projects.get()).toMatchObject([{ id: quote.id, tarVEXId: 7 }]);
});

it('a refused customer keeps the rest on the device', async () => {
  const [quote] = await makeQuotes();
  const isSent = sender.sendProjectMessage(quote);
  refuse(await nextRequest('/customers/individuals/?module=SA'), 422);
  expect(await isSent).toBe(false);
  expect(presentToast).toHaveBeenCalledExactlyOnceWith('Unable to create customer.');
  // The failure names the customer, so that the technician knows whom to correct.
  const failure = sender.sendProjectMessages(quote).catch(error => error);
  refuse(await nextRequest('/customers/individuals/?module=SA'), 422);
  expect(await failure).toMatchObject({ about: quote.customerDetails!.getFullName() });
  expect(await messages.getCount()).toBe(4);
});

it('a quote whose answer got lost is made once', async () => {
  const quote = Object.assign(new SalesProject(), { isQuote: true });
  await projects.store(quote);
  const isSent = sender.sendProjectMessage(quote);
  const first = await nextProject();
  first.error(new ProgressEvent('error'));
  expect(await isSent).toBe(false);
  expect(await messages.getCount()).toBe(1);

  // Meanwhile the agenda was refreshed.
  await projects.store(Object.assign(fromServer(SalesProject, { Id: 7 }), { isQuote: true }), true);
  const isSentAgain = sender.sendProjectMessage(quote);
  const second = await nextProject();
  expect(infoOf(second).idempotencyKey).toBe(infoOf(first).idempotencyKey);
  second.flush(answer);
  expect(await isSentAgain).toBe(true);
  expect(await projects.get()).toMatchObject([{ id: quote.id, tarVEXId: 7 }]);
  expect(await messages.getCount()).toBe(0);
  expect(await sender.sendProjectMessage(quote)).toBe(true);
});

it('what is changed after the answer got lost follows the quote that the server has', async () => {
  const Sections = [{ CostCenters: [{ Name: 'Tap' }, { Name: 'Sink' }, { Name: 'Bath' }] }];
  const quote = Object.assign(fromServer(SalesProject, { Sections }), { isQuote: true });
  await projects.store(quote);
  const queue = TestBed.inject(ApiMessageService);
  await queue.createMessage(wholeProject(quote));
  const isSent = sender.sendProjectMessage(quote);
  const first = await nextProject();
  first.error(new ProgressEvent('error'));
  expect(await isSent).toBe(false);

  const [tap, , bath] = quote.getProjectCostCenters();
  quote.deleteCostCenter(tap.id);
  bath.name = 'Shower';
  await queue.createMessage(wholeProject(quote));
  const isSentAgain = sender.sendProjectMessage(quote);
  const second = await nextProject();
  expect(second.request.body).toEqual(first.request.body);
  second.flush({ Id: 7, Sections: [{ Id: 70, CostCenters: [{ Id: 71 }, { Id: 72 }, { Id: 73 }] }] });
  const query = '?module=SA&appVersion=';
  const options = '/quotes/7/sections/70/costCenters/';
  for (const gone of [71, 73]) (await nextRequest(`${options}${gone}${query}`)).flush({});
  const added = await nextRequest(`${options}${query}`);
  expect(added.request.body).toMatchObject({ Name: 'Shower' });
  added.flush({ Id: 74 });
  expect(await isSentAgain).toBe(true);
  const [stored] = await projects.get();
  expect(stored.getProjectCostCenters().map(({ name, tarVEXId }) => [name, tarVEXId])).toEqual([
    ['Sink', 72],
    ['Shower', 74],
  ]);
});

it('a customer who was corrected after a lost answer goes out as he is now, and a quote that an earlier try has made for another customer is told', async () => {
  const [quote] = await makeQuotes();
  const isSent = sender.sendProjectMessage(quote);
  const first = await nextRequest('/customers/individuals/?module=SA');
  first.error(new ProgressEvent('error'));
  expect(await isSent).toBe(false);

  const { customerDetails } = quote;
  const corrected = Object.assign(customerDetails!, { phone: '07 5550 0199' });
  await TestBed.inject(ApiMessageService).createMessage({ entityObj: corrected });
  const isSentAgain = sender.sendProjectMessage(quote);
  const second = await nextRequest('/customers/individuals/?module=SA');
  expect(infoOf(second).idempotencyKey).toBe(infoOf(first).idempotencyKey);
  expect(second.request.body).toMatchObject({ Phone: '07 5550 0199' });
  second.flush({ Id: 4 });
  (await nextRequest('/customers/individuals/4?module=SE')).flush({ Id: 4, FamilyName: 'Lee', Phone: '07 5550 0100' });
  (await nextRequest('/sites/?module=SA')).flush({ Id: 5 });
  expect(presentToast).toHaveBeenLastCalledWith('Already created: Lee, 07 5550 0100', expect.anything());
  const lost = await nextProject();
  lost.error(new ProgressEvent('error'));
  expect(await isSentAgain).toBe(false);

  quote.customerDetails = fromServer(Customer, { Id: 9 });
  const isMoved = sender.sendProjectMessage(quote);
  const moved = await nextProject();
  expect(moved.request.body).toMatchObject({ CustomerId: 9 });
  moved.flush(answer);
  const copy = { Id: 7, CustomerDetails: { Id: 4 }, SiteDetails: { Id: 5 } };
  (await nextRequest('/quotes/7?module=QS&appVersion=')).flush(copy);
  expect(await isMoved).toBe(false);
  expect(sender.refusal).toContain('for another customer');

  const isMadeAnew = sender.sendProjectMessage(quote);
  const anew = await nextProject();
  expect(infoOf(anew).idempotencyKey).not.toBe(infoOf(moved).idempotencyKey);
  anew.flush({ ...answer, Id: 8 });
  expect(await isMadeAnew).toBe(true);
  expect(quote.tarVEXId).toBe(8);
});

it('an expired session is told by its text alone', async () => {
  const [quote] = await makeQuotes();
  const isSent = sender.sendProjectMessage(quote);
  const expired = { error: 'invalid_grant', error_description: 'Invalid refresh token' };
  refuse(await nextRequest('/customers/individuals/?module=SA'), 400, expired);
  await expect(isSent).rejects.toBe(TestBed.inject(ApiMessageErrorService).apiErrorCodes.INVALID_REFRESH_TOKEN.message);
  expect(presentToast).not.toHaveBeenCalled();
});
