import { inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { LogService } from '../basics/log.service';

/** From so many letters on, a search while typing covers more than the open group. */
const SHORTEST_SEARCH = 3;

export interface ItemGroup {
  tarVEXId: number | string;
  name: string;
}

/** What is asked of a source. */
export interface ItemQuery<Group> {
  /** The open group. None at the top. */
  group?: Group;
  /** How many groups it lies deep. */
  level: number;
  /** What is searched there. */
  term: string;
  /** How many of the items show already. */
  from: number;
}

export interface ItemPage<Item> {
  items: Item[];
  hasMore?: boolean;
  /** How many a search has found in all. */
  total?: number;
  /** How many there are in all, where the pages take turns. */
  count?: number;
}

/** Where an item list has its rows from. Whatever is neither a list nor a page says that they could not be had. */
export interface ItemSource<Item, Group = ItemGroup> {
  getItems(query: ItemQuery<Group>): Promise<ItemPage<Item> | string | false | null>;
  /** Those of a level. A search has none. */
  getGroups?(query: ItemQuery<Group>): Promise<Group[] | string | false | null>;
  /** For what needs a network: false where there is none, and the technician has been told. The list then stays. */
  isReachable?(query: ItemQuery<Group>): Promise<boolean>;
  /** Finds while the technician types, for it asks this device alone. */
  isQuick?: boolean;
  /** Shorter texts, too, find something in an open group. Otherwise they find nothing, and the group shows. */
  filtersGroups?: boolean;
  /** A level is read once. */
  keepsLevels?: boolean;
}

interface ItemLevel<Item, Group> {
  groups: Group[];
  items: Item[];
  hasMore?: boolean;
  /** How many a search has found in all. */
  total?: number;
  /** How many there are in all, where the pages take turns. */
  count?: number;
  /** What could not be loaded, whatever else shows: all of it, or the next page. */
  failure?: 'level' | 'page';
}

/**
 * The state of a list of items to choose from: groups that open, a search, page after page. `item-list` shows it.
 * `onItems` hears of the items before they show: new ones, or with `isContinued` those that were there and more.
 */
export class ItemList<Item, Group extends ItemGroup = ItemGroup> {
  private readonly logService = inject(LogService);

  /** The groups that were opened, the outermost first. */
  path: Group[] = [];
  /** What stands in the search field, be it too short to search for. */
  term = '';
  level: ItemLevel<Item, Group> = { groups: [], items: [] };
  /** Until the first answer, too. */
  isLoading = true;

  private readonly levels = new Map<unknown, ItemLevel<Item, Group>>();
  /** What was asked last. */
  private awaited?: object;

  constructor(
    readonly source: ItemSource<Item, Group>,
    private readonly onItems: (items: Item[], isContinued: boolean) => void = () => {},
  ) {}

  get group(): Group | undefined {
    return this.path.at(-1);
  }

  /** Then the groups are out of sight. */
  get isSearching(): boolean {
    return this.isSearch(this.term);
  }

  /** Loads what is to show. A page calls it first of all. */
  refresh(): Promise<void> {
    this.levels.delete(this.group?.tarVEXId);
    return this.load(this.path, this.term);
  }

  open(group: Group): Promise<void> {
    return this.load([...this.path, group], '');
  }

  /** To the group around the open one. */
  leave(): Promise<void> {
    return this.load(this.path.slice(0, -1), '');
  }

  /** Without a text it ends the search. */
  search(term: string): Promise<void> {
    return this.load(this.path, term);
  }

  async showMore(): Promise<void> {
    const query = this.queryFor(this.path, this.term, this.level.items.length);
    if (!(await this.isReachable(query))) return;
    const { awaited } = this;
    this.level = { ...this.level, failure: undefined };
    this.isLoading = !this.source.isQuick;
    const page = await this.ask(() => this.source.getItems(query));
    if (!this.isAwaited(awaited)) return;
    this.isLoading = false;
    if (isPage(page))
      this.show({ ...this.level, items: [...this.level.items, ...page.items], hasMore: page.hasMore }, true);
    else this.level = { ...this.level, failure: 'page' };
  }

  /** The page that begins there takes the place of the one that shows. False where that one stays. */
  async turnTo(from: number): Promise<boolean> {
    const awaited = (this.awaited = {});
    const page = await this.ask(() => this.source.getItems(this.queryFor(this.path, this.term, from)));
    if (!this.isAwaited(awaited) || !isPage(page)) return false;
    this.show({ ...this.level, ...page }, true);
    return true;
  }

  tryAgain(): Promise<void> {
    return this.level.failure === 'page' ? this.showMore() : this.refresh();
  }

  private async load(path: Group[], term: string): Promise<void> {
    const { source } = this;
    const query = this.queryFor(path, term, 0);
    const kept = query.term ? undefined : this.levels.get(query.group?.tarVEXId);
    if (!kept && !(await this.isReachable(query))) {
      if (!this.awaited) Object.assign(this, { isLoading: false, level: { ...this.level, failure: 'level' } });
      return;
    }
    const awaited = (this.awaited = {});
    // What this device finds takes the place of what shows. The server may take its time.
    if (kept || !source.isQuick) {
      Object.assign(this, { path, term, isLoading: !kept });
      this.show(kept ?? { groups: [], items: [] });
      if (kept) return;
    }
    const [groups, page] = await Promise.all([
      this.isSearch(term) || !source.getGroups ? [] : this.ask(() => source.getGroups!(query)),
      this.ask(() => source.getItems(query)),
    ]);
    if (!this.isAwaited(awaited)) return;
    Object.assign(this, { path, term, isLoading: false });
    const level: ItemLevel<Item, Group> = {
      groups: Array.isArray(groups) ? groups : [],
      ...(isPage(page) ? page : { items: query.term ? this.level.items : [] }),
      ...((!Array.isArray(groups) || !isPage(page)) && { failure: 'level' }),
    };
    // Next to a text that is too short to search for stands the beginning of the group.
    if (source.isQuick && term && !query.term) level.hasMore = false;
    this.show(level);
  }

  private show(level: ItemLevel<Item, Group>, isContinued = false): void {
    const isWhole = !this.term && !this.isLoading && !level.failure;
    if (this.source.keepsLevels && isWhole) this.levels.set(this.group?.tarVEXId, level);
    this.onItems(level.items, isContinued);
    this.level = level;
  }

  /** Each answer counts once, and only until something else is asked. */
  private isAwaited(awaited?: object): boolean {
    if (awaited !== this.awaited) return false;
    this.awaited = {};
    return true;
  }

  private async ask<Answer>(read: () => Promise<Answer>): Promise<Answer | null> {
    try {
      return await read();
    } catch (error) {
      this.logService.err('An item list could not be read.', error);
      return null;
    }
  }

  private queryFor(path: Group[], term: string, from: number): ItemQuery<Group> {
    const group = path.at(-1);
    const isAsked = this.isSearch(term) || (this.source.filtersGroups && group);
    return { group, level: path.length, term: isAsked ? term : '', from };
  }

  private isSearch(term: string): boolean {
    return term.length >= (this.source.isQuick ? SHORTEST_SEARCH : 1);
  }

  private async isReachable(query: ItemQuery<Group>): Promise<boolean> {
    return !this.source.isReachable || this.source.isReachable(query);
  }
}

/** A source that has few items, all of them on this device. */
export const shortList = <Item>(
  read: () => Promise<Item[]>,
  nameOf: (item: Item) => string,
): ItemSource<Item, never> => ({
  isQuick: true,
  getItems: async ({ term, from }) => {
    const found = (await read()).filter(item => nameOf(item).toLowerCase().includes(term.toLowerCase()));
    const end = from + environment.INFINITE_SCROLLING_SIZE;
    return { items: found.slice(from, end), hasMore: found.length > end };
  },
});

const isPage = <Item>(answer: ItemPage<Item> | string | false | null): answer is ItemPage<Item> =>
  !!answer && typeof answer === 'object';
