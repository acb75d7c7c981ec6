import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import { toSalesProject } from '../../../dev/tenant/sales-project';
import { Customer } from '../../app/areas/customers/customer';
import { Site } from '../../app/areas/customers/site';
import { CostCenter } from '../../app/areas/sales/cost-center';
import { CostCenterOneOffItem } from '../../app/areas/sales/cost-center-one-off-item';
import { ProjectSenderService } from '../../app/areas/sales/project-sender.service';
import { ProjectsService, wholeProject } from '../../app/areas/sales/project.service';
import { SalesProject } from '../../app/areas/sales/sales-project';
import { MessageConfiguration } from '../../app/base/basics/message-configuration';
import { fromServer } from '../../app/base/store/from-server';
import { Deeds, deed, queue, unlessLoggedOut } from './deeds';

const CUSTOMER = 201;
const SITE = 501;
const PLUMBING = 101;

/** Quotes whose options and lines change until they are sent, and after that. */
export class Sales implements Deeds {
  /** What stands in each of them, by its local id. */
  private readonly quotes = new Map<string, object>();
  private count = 0;
  /** Sends just now, while nobody can change anything. */
  private sender?: ProjectSenderService;

  readonly all = {
    'make quote': deed([], () => this.make()),
    'add option': deed([fc.nat(1)], which =>
      this.change(which, quote => {
        const option = this.option();
        quote.sections[0].addCostCenter(option);
        return quote.tarVEXId ? { entityObj: option, projectObj: quote } : wholeProject(quote);
      }),
    ),
    'drop option': deed([fc.nat(1), fc.nat(2)], (which, at) =>
      this.change(which, quote => {
        const option = quote.getProjectCostCenters().at(at);
        if (!option) return undefined;
        quote.deleteCostCenter(option.id);
        return quote.tarVEXId ? { entityObj: option, projectObj: quote, isDeleteMsg: true } : wholeProject(quote);
      }),
    ),
    'add line': deed([fc.nat(1), fc.nat(2)], (which, at) =>
      this.changeLines(which, at, option => {
        const line = this.line();
        option.oneOffs.push(line);
        return { entityObj: line };
      }),
    ),
    'change line': deed([fc.nat(1), fc.nat(2), fc.nat(1)], (which, at, lineAt) =>
      this.changeLines(which, at, option => {
        const line = option.oneOffs.at(lineAt);
        line?.setQty(++this.count);
        return line && { entityObj: line };
      }),
    ),
    'drop line': deed([fc.nat(1), fc.nat(2), fc.nat(1)], (which, at, lineAt) =>
      this.changeLines(which, at, option => {
        const line = option.oneOffs.at(lineAt);
        return line && { entityObj: line, isDeleteMsg: true };
      }),
    ),
    'send quote': deed([fc.nat(1)], async which => {
      const quote = await this.find(which);
      if (!quote) return;
      const sender = TestBed.inject(ProjectSenderService);
      this.sender = sender;
      void sender
        .sendProjectMessages(quote)
        .catch(() => undefined)
        .finally(() => (this.sender = undefined));
    }),
  };

  private get table(): ProjectsService {
    return TestBed.inject(ProjectsService);
  }

  private async make(): Promise<void> {
    const quote = fromServer(SalesProject, { Sections: [{}], RequestNo: `Quote ${++this.count}` });
    quote.sections[0].addCostCenter(this.option());
    Object.assign(quote, {
      isQuote: true,
      draft: true,
      customerDetails: fromServer(Customer, { Id: CUSTOMER }),
      siteDetails: fromServer(Site, { Id: SITE }),
    });
    await this.table.store(quote, true);
    await queue(wholeProject(quote));
    this.quotes.set(quote.id, contentOf(quote));
  }

  private option(): CostCenter {
    const option = fromServer(CostCenter, {
      SetupCostCenterId: PLUMBING,
      Name: `Option ${++this.count}`,
      Type: 'Primary',
    });
    option.oneOffs.push(this.line());
    return option;
  }

  private line(): CostCenterOneOffItem {
    // Some are alike.
    return fromServer(CostCenterOneOffItem, {
      Description: `Item ${++this.count % 2}`,
      Qty: this.count,
      SellPrice: 10,
    });
  }

  private changeLines(
    which: number,
    at: number,
    edit: (option: CostCenter) => MessageConfiguration | undefined,
  ): Promise<void> {
    return this.change(which, quote => {
      const option = quote.getProjectCostCenters().at(at);
      const change = option && edit(option);
      if (!change) return undefined;
      const place = { projectObj: quote, costCenterObj: option };
      const remove = () => change.isDeleteMsg && option.deleteItem(change.entityObj as CostCenterOneOffItem);
      // The whole option, or the whole quote, says it as long as the server doesn't know it.
      if (option.tarVEXId) return { ...change, ...place, remove };
      remove();
      return quote.tarVEXId ? { entityObj: option, projectObj: quote } : wholeProject(quote);
    });
  }

  private async change(
    which: number,
    edit: (quote: SalesProject) => (MessageConfiguration & { remove?: () => unknown }) | undefined,
  ): Promise<void> {
    const quote = await this.find(which);
    const change = quote && edit(quote);
    if (!change) return;
    const { remove, ...configuration } = change;
    await queue(configuration);
    remove?.();
    await this.table.updateProject(quote);
    this.quotes.set(quote.id, contentOf(quote));
  }

  private async find(which: number): Promise<SalesProject | undefined> {
    if (this.sender === TestBed.inject(ProjectSenderService)) return undefined;
    return this.table.getById([...this.quotes.keys()].at(which) ?? '');
  }

  /** The technician tries again until it is sent. */
  async end(): Promise<void> {
    for (const id of this.quotes.keys()) {
      const quote = await this.table.getById(id);
      await unlessLoggedOut(TestBed.inject(ProjectSenderService).sendProjectMessages(quote!));
    }
  }

  async check(state: State): Promise<void> {
    const made = state.quotes
      .filter(({ RequestNo }) => /^Quote/.test(RequestNo))
      .map(quote => fromServer(SalesProject, toSalesProject(state, quote, false)));
    const byName = (one: object, other: object) => JSON.stringify(one).localeCompare(JSON.stringify(other));
    expect(made.map(contentOf).sort(byName)).toEqual([...this.quotes.values()].sort(byName));
    const stored = await this.table.get({ findIn: { id: [...this.quotes.keys()] } });
    expect(stored.map(idsOf).sort(byName)).toEqual(made.map(idsOf).sort(byName));
  }
}

const contentOf = (quote: SalesProject): object => ({
  name: quote.requestNo,
  options: quote
    .getProjectCostCenters()
    .map(({ name, oneOffs }) => ({
      name,
      lines: oneOffs.map(({ description, qty }) => `${qty} ${description}`).sort(),
    }))
    .sort((one, other) => one.name.localeCompare(other.name)),
});

/** By which the next change finds what it changes. */
const idsOf = (quote: SalesProject): object => ({
  id: quote.tarVEXId,
  options: quote
    .getProjectCostCenters()
    .map(({ tarVEXId, oneOffs }) => [tarVEXId, ...oneOffs.map(line => `${line.tarVEXId} ${line.qty}`).sort()].join())
    .sort(),
});
