import { inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { LogService } from '../basics/log.service';

/**
 * How long a text has to be for a search that runs while the technician types. A shorter text can only filter the open
 * group.
 */
const SHORTEST_SEARCH = 3;

export interface ItemGroup {
  tarVEXId: number | string;
  name: string;
}

/** What an item list asks its source for. */
export interface ItemQuery<Group> {
  /** The open group. None at the top. */
  group?: Group;
  /** How many groups are open, one inside the other. 0 at the top. */
  level: number;
  /** The text to search for. Empty if nothing is searched. */
  term: string;
  /** How many of the items show already. */
  from: number;
}

export interface ItemPage<Item> {
  items: Item[];
  hasMore?: boolean;
  /** How many items a search has found in all. */
  total?: number;
  /** How many items there are in all, for a list that shows one page at a time. */
  count?: number;
}

/**
 * Where an item list gets its rows. An answer that is neither a list nor a page means that they could not be loaded.
 */
export interface ItemSource<Item, Group = ItemGroup> {
  getItems(query: ItemQuery<Group>): Promise<ItemPage<Item> | string | false | null>;
  /** The groups of a level. A search shows none. */
  getGroups?(query: ItemQuery<Group>): Promise<Group[] | string | false | null>;
  /**
   * Only a source that needs a network has this method. If it returns false, it has told the technician that he is
   * offline.
   */
  isReachable?(query: ItemQuery<Group>): Promise<boolean>;
  /** Whether a search runs while the technician types, because the source only reads this device. */
  isQuick?: boolean;
  /**
   * Whether a text that is too short for a search filters the open group. Otherwise the beginning of the group shows.
   */
  filtersGroups?: boolean;
  /** Whether each level is read only once. */
  keepsLevels?: boolean;
}

interface ItemLevel<Item, Group> {
  groups: Group[];
  items: Item[];
  hasMore?: boolean;
  /** How many items a search has found in all. */
  total?: number;
  /** How many items there are in all, for a list that shows one page at a time. */
  count?: number;
  /** What could not be loaded: the whole level, or only its next page. */
  failure?: 'level' | 'page';
}

/**
 * The state behind the component `item-list`. `onItems` gets the items before they show. `isContinued` says that only
 * another page of the same list was loaded.
 */
export class ItemList<Item, Group extends ItemGroup = ItemGroup> {
  private readonly logService = inject(LogService);

  /** The groups that were opened, the outermost first. */
  path: Group[] = [];
  /** The text in the search field, even if it is too short to search for. */
  term = '';
  level: ItemLevel<Item, Group> = { groups: [], items: [] };
  /** Whether an answer is still to come. True from the beginning. */
  isLoading = true;

  private readonly levels = new Map<unknown, ItemLevel<Item, Group>>();
  /** Stands for the latest request. Answers to earlier ones are ignored. */
  private awaited?: object;

  constructor(
    readonly source: ItemSource<Item, Group>,
    private readonly onItems: (items: Item[], isContinued: boolean) => void = () => {},
  ) {}

  get group(): Group | undefined {
    return this.path.at(-1);
  }

  /** Whether the results of a search show, in place of groups and their items. */
  get isSearching(): boolean {
    return this.isSearch(this.term);
  }

  /** Loads the open level, or the search that shows. A page calls this first. */
  refresh(): Promise<void> {
    this.levels.delete(this.group?.tarVEXId);
    return this.load(this.path, this.term);
  }

  open(group: Group): Promise<void> {
    return this.load([...this.path, group], '');
  }

  /** Goes back to the group around the open one. */
  leave(): Promise<void> {
    return this.load(this.path.slice(0, -1), '');
  }

  /** Searches the open group, or everything if no group is open. An empty text ends the search. */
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

  /** Replaces the page that shows by the one that begins at the item `from`. False if the old page stays. */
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
    // Items from this device come at once, so the old ones show until then. The server may take longer, so the list is
    // emptied first.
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
    // The text is too short to search for, so only the beginning of the group shows.
    if (source.isQuick && term && !query.term) level.hasMore = false;
    this.show(level);
  }

  private show(level: ItemLevel<Item, Group>, isContinued = false): void {
    const isWhole = !this.term && !this.isLoading && !level.failure;
    if (this.source.keepsLevels && isWhole) this.levels.set(this.group?.tarVEXId, level);
    this.onItems(level.items, isContinued);
    this.level = level;
  }

  /** Whether an answer belongs to the latest request. Each answer counts only once. */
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
