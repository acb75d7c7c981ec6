import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { costCentreRecord } from '../../../dev/tenant/new-project';
import { toSalesProject } from '../../../dev/tenant/sales-project';
import { SAM } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { Customer } from '../../app/areas/customers/customer';
import { Site } from '../../app/areas/customers/site';
import { CostCenter } from '../../app/areas/sales/cost-center';
import { CostCenterOneOffItem } from '../../app/areas/sales/cost-center-one-off-item';
import { ProjectSenderService } from '../../app/areas/sales/project-sender.service';
import { ProjectTaxesService } from '../../app/areas/sales/project-taxes.service';
import { ProjectsService } from '../../app/areas/sales/project.service';
import { SalesProject } from '../../app/areas/sales/sales-project';
import { fromServer } from '../../app/base/store/from-server';
import { AgendaAPIService } from '../../app/shell/download/agenda-api.service';
import { Deeds, TODAY, deed, unlessLoggedOut } from './deeds';

const CUSTOMER = 201;
const SITE = 501;
const PLUMBING = 101;

/** What only the office writes into a job or quote: the notes, and options of its own. */
interface OfficeWork {
  notes: string;
  options: string[];
}

/**
 * Jobs and quotes of Sales. The technician changes their options and lines before and after they are sent, while the
 * office changes them, too.
 */
export class Sales implements Deeds {
  /** The name and content of each job or quote as the technician has left it, by its local id. */
  private readonly sales = new Map<string, { name: string; content: object }>();
  private readonly office = new Map<string, OfficeWork>();
  /** The prices that the office has set, by the server's id of the line. */
  private readonly prices = new Map<number, number>();
  private state!: State;
  private count = 0;
  /** The service that is sending a job or quote at the moment. Nobody can change anything until it has finished. */
  private sender?: ProjectSenderService;

  readonly all = {
    'make sale': deed([fc.boolean()], isQuote => this.make(isQuote)),
    'add option': deed([fc.nat(1)], which =>
      this.change(which, sale => sale.sections[0].addCostCenter(this.option(sale))),
    ),
    'drop option': deed([fc.nat(1), fc.nat(2)], (which, at) =>
      this.changeOption(which, at, (option, sale) => sale.deleteCostCenter(option.id)),
    ),
    'take option': deed([fc.nat(1), fc.nat(2), fc.boolean()], (which, at, isTaken) =>
      this.changeOption(which, at, (option, { isQuote }) => {
        option.isSelected = isTaken;
        if (isQuote) option.type = isTaken ? 'Primary' : 'Optional';
      }),
    ),
    'name option': deed([fc.nat(1), fc.nat(2)], (which, at) =>
      this.changeOption(which, at, option => (option.name = `Option ${++this.count}`)),
    ),
    'choose tax': deed([fc.nat(1), fc.constantFrom(1, 2)], async (which, code) => {
      const sale = await this.find(which);
      if (!sale) return;
      await TestBed.inject(ProjectTaxesService).apply(Object.assign(sale, { labourTaxCodeTarVEXId: code }));
      this.remember(sale);
    }),
    'add line': deed([fc.nat(1), fc.nat(2)], (which, at) =>
      this.changeOption(which, at, option => option.oneOffs.push(this.line())),
    ),
    'name line': deed([fc.nat(1), fc.nat(2), fc.nat(1)], (which, at, lineAt) =>
      this.changeOption(which, at, option => {
        const line = option.oneOffs.at(lineAt);
        if (line) line.description = `Item ${++this.count}`;
      }),
    ),
    'describe sale': deed([fc.nat(1)], which => this.change(which, sale => (sale.description = `Job ${++this.count}`))),
    'change line': deed([fc.nat(1), fc.nat(2), fc.nat(1)], (which, at, lineAt) =>
      this.changeOption(which, at, option => option.oneOffs.at(lineAt)?.setQty(++this.count)),
    ),
    'drop line': deed([fc.nat(1), fc.nat(2), fc.nat(1)], (which, at, lineAt) =>
      this.changeOption(which, at, option => option.oneOffs.splice(lineAt, 1)),
    ),
    'send sale': deed([fc.nat(1)], async which => {
      const sale = await this.find(which);
      if (!sale) return;
      const sender = TestBed.inject(ProjectSenderService);
      this.sender = sender;
      void sender
        .sendProjectMessages(sale)
        .catch(() => undefined)
        .finally(() => (this.sender = undefined));
    }),
    'refresh sales': deed([], async () => {
      if (this.sender !== TestBed.inject(ProjectSenderService))
        void TestBed.inject(AgendaAPIService)
          .downloadAgenda()
          .catch(() => undefined);
    }),
    'office prices line': deed([fc.nat(1), fc.nat(3)], async (which, lineAt) => {
      const { name = '' } = [...this.sales.values()].at(which) ?? {};
      const sale = this.onServer().find(({ RequestNo }) => RequestNo === name);
      if (!sale || this.sender === TestBed.inject(ProjectSenderService)) return;
      const options = Object.values<ServerRecord>(sale['Sections']).flatMap(({ Departments }) =>
        Object.keys(Departments),
      );
      const line = this.state.salesLines.filter(({ CostCentre }) => options.includes(String(CostCentre))).at(lineAt);
      if (!line) return;
      line['SellPrice'] = ++this.count;
      this.prices.set(line['Id'], this.count);
    }),
    'office changes sale': deed([fc.nat(1), fc.boolean()], async (which, isNote) => {
      const { name = '' } = [...this.sales.values()].at(which) ?? {};
      const sale = this.onServer().find(({ RequestNo }) => RequestNo === name);
      if (!sale) return;
      const work = this.office.get(name) ?? { notes: '', options: [] };
      this.office.set(name, work);
      const text = `Office ${++this.count}`;
      if (isNote) sale['JobNotes'] = work.notes = text;
      else {
        work.options.push(text);
        const site = this.state.sites.find(({ Id }) => Id === SITE)!;
        const [section] = Object.values<ServerRecord>(sale['Sections']);
        section['Departments'][++this.state.lastId] = costCentreRecord(site, {
          DepartmentID: PLUMBING,
          DepartmentName: text,
        });
      }
    }),
  };

  plan(state: State): void {
    this.state = state;
  }

  private get table(): ProjectsService {
    return TestBed.inject(ProjectsService);
  }

  private onServer(): ServerRecord[] {
    return [...this.state.quotes, ...this.state.jobs].filter(({ RequestNo }) => /^Sale \d/.test(RequestNo));
  }

  private async make(isQuote: boolean): Promise<void> {
    const sale = fromServer(SalesProject, {
      Sections: [{}],
      RequestNo: `Sale ${++this.count}`,
      DueDate: TODAY,
      TechnicianId: SAM,
    });
    Object.assign(sale, {
      isQuote,
      draft: true,
      customerDetails: fromServer(Customer, { Id: CUSTOMER }),
      siteDetails: fromServer(Site, { Id: SITE }),
    });
    sale.sections[0].addCostCenter(this.option(sale));
    await this.table.store(sale, true);
    await this.table.updateProject(sale);
    this.remember(sale);
  }

  private option({ isQuote }: SalesProject): CostCenter {
    const option = fromServer(CostCenter, {
      SetupCostCenterId: PLUMBING,
      Name: `Option ${++this.count}`,
      Type: 'Primary',
    });
    option.isSelected = !isQuote || this.count % 3 > 0;
    option.oneOffs.push(this.line());
    return option;
  }

  private line(): CostCenterOneOffItem {
    // Only two descriptions are used, so that some lines have the same one: the app must still tell them apart.
    return fromServer(CostCenterOneOffItem, {
      Description: `Item ${++this.count % 2}`,
      Qty: this.count,
      SellPrice: 10,
      SalesTaxCode: 1,
    });
  }

  private changeOption(
    which: number,
    at: number,
    edit: (option: CostCenter, sale: SalesProject) => unknown,
  ): Promise<void> {
    return this.change(which, sale => {
      const option = sale.getProjectCostCenters().at(at);
      if (option && !/^Office/.test(option.name)) edit(option, sale);
    });
  }

  private async change(which: number, edit: (sale: SalesProject) => unknown): Promise<void> {
    const sale = await this.find(which);
    if (!sale) return;
    edit(sale);
    await this.table.updateProject(sale);
    this.remember(sale);
  }

  private remember(sale: SalesProject): void {
    this.sales.set(sale.id, { name: sale.requestNo, content: contentOf(sale) });
  }

  private async find(which: number): Promise<SalesProject | undefined> {
    if (this.sender === TestBed.inject(ProjectSenderService)) return undefined;
    return this.table.getById([...this.sales.keys()].at(which) ?? '');
  }

  /** Sends every job and quote once more at the end of the day. */
  async end(): Promise<void> {
    for (const id of this.sales.keys()) {
      const sale = await this.table.getById(id);
      // After a logout, the phone no longer has the jobs and quotes that had been sent.
      if (sale) await unlessLoggedOut(TestBed.inject(ProjectSenderService).sendProjectMessages(sale));
    }
  }

  async check(state: State): Promise<void> {
    const made = this.onServer().map(sale =>
      Object.assign(fromServer(SalesProject, toSalesProject(state, sale, false)), { isQuote: sale['IsQuote'] }),
    );
    expect(made.map(contentOf).sort(byText)).toEqual(
      [...this.sales.values()].map(({ content }) => content).sort(byText),
    );
    expect(made.flatMap(officeWorkOf).sort(byText)).toEqual([...this.office].sort(byText));
    const priced = state.salesLines.filter(({ Id }) => this.prices.has(Id));
    expect(priced.map(({ SellPrice }) => SellPrice)).toEqual(priced.map(({ Id }) => this.prices.get(Id)));
    // Every option and line on the phone must have an id that the server knows. Otherwise the next change could not
    // name it.
    const ids = idsOf(made);
    const stored = await this.table.get({ findIn: { id: [...this.sales.keys()] } });
    expect(idsOf(stored).filter(id => !ids.includes(id))).toEqual([]);
  }
}

const byText = (one: unknown, other: unknown) => JSON.stringify(one).localeCompare(JSON.stringify(other));

const isOffice = ({ name }: CostCenter) => /^Office/.test(name);
const isSold = ({ isQuote }: SalesProject, { isSelected }: CostCenter) => !!isQuote || isSelected !== false;

const contentOf = (sale: SalesProject): object => ({
  name: sale.requestNo,
  isQuote: !!sale.isQuote,
  tax: sale.labourTaxCodeTarVEXId,
  description: sale.description,
  options: sale
    .getProjectCostCenters()
    .filter(option => isSold(sale, option) && !isOffice(option))
    .map(({ name, oneOffs, type }) => ({
      name,
      type: sale.isQuote ? type : '',
      lines: oneOffs.map(({ description, qty, salesTaxCodeId }) => `${qty} ${description} ${salesTaxCodeId}`).sort(),
    }))
    .sort(byText),
});

function officeWorkOf(sale: SalesProject): [string, OfficeWork][] {
  const options = sale
    .getProjectCostCenters()
    .filter(isOffice)
    .map(({ name }) => name);
  return options.length || sale.notes ? [[sale.requestNo, { notes: sale.notes, options }]] : [];
}

const idsOf = (sales: SalesProject[]): string[] =>
  sales.flatMap(sale =>
    sale
      .getProjectCostCenters()
      .filter(option => isSold(sale, option))
      .flatMap(({ tarVEXId, oneOffs }) => [
        `${sale.tarVEXId} ${tarVEXId}`,
        ...oneOffs.map(line => `${tarVEXId} ${line.tarVEXId} ${line.qty}`),
      ]),
  );
