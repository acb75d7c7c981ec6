import { TestBed } from '@angular/core/testing';
import { ItemGroup, ItemList, ItemQuery, ItemSource } from './item-list';

const TUBE = { tarVEXId: 601, name: 'Copper tube' };
const PRESS = { tarVEXId: 602, name: 'Press fittings' };

const getItems = vi.fn<ItemSource<string>['getItems']>();
const getGroups = vi.fn<NonNullable<ItemSource<string>['getGroups']>>();
const onItems = vi.fn();

const listOf = (more: Partial<ItemSource<string>> = {}): ItemList<string> =>
  TestBed.runInInjectionContext(() => new ItemList({ getItems, getGroups, ...more }, onItems));

/** Each item says what was asked for. */
const answer = async ({ group, term, from }: ItemQuery<ItemGroup>) => ({
  items: [`${group?.name ?? 'top'} ${term} ${from}`],
  hasMore: true,
});

beforeEach(() => {
  vi.resetAllMocks();
  getItems.mockImplementation(answer);
  getGroups.mockImplementation(async ({ level }) => (level ? [PRESS] : [TUBE]));
});

it('goes into groups and out again, page by page, and searches the open one', async () => {
  const list = listOf();
  await list.refresh();
  expect(list.level).toMatchObject({ groups: [TUBE], items: ['top  0'] });
  await list.open(TUBE);
  await list.showMore();
  expect(list.level).toMatchObject({ groups: [PRESS], items: ['Copper tube  0', 'Copper tube  1'] });
  expect(onItems).toHaveBeenLastCalledWith(list.level.items, true);
  await list.search('elbow');
  expect(list.level).toMatchObject({ groups: [], items: ['Copper tube elbow 0'] });
  expect(onItems).toHaveBeenLastCalledWith(list.level.items, false);
  await list.leave();
  expect([list.group, list.term, list.level.items]).toEqual([undefined, '', ['top  0']]);
});

it('while typing, a search begins with the third letter; before, the beginning of the group shows', async () => {
  const list = listOf({ isQuick: true });
  await list.open(TUBE);
  await list.search('el');
  expect([list.isSearching, list.level.items, list.level.hasMore]).toEqual([false, ['Copper tube  0'], false]);
  await list.search('elb');
  expect([list.isSearching, list.level.items, list.level.hasMore]).toEqual([true, ['Copper tube elb 0'], true]);
});

it('shows the answer to what was asked last', async () => {
  const list = listOf({ isQuick: true });
  await list.refresh();
  let arrive!: () => void;
  getItems.mockImplementationOnce(async query => {
    await new Promise<void>(resolve => (arrive = resolve));
    return answer(query);
  });
  const late = list.search('elb');
  // Meanwhile the technician scrolls to the end of the list.
  const more = list.showMore();
  await list.search('elbow');
  arrive();
  await Promise.all([late, more]);
  expect(list.level.items).toEqual(['top elbow 0']);
});

describe('what can’t be loaded', () => {
  it.each<[string, () => Promise<never> | Promise<string | null>]>([
    ['breaks off', async () => 'unstable'],
    ['is refused', async () => null],
    ['throws', () => Promise.reject('No store')],
  ])('and %s is asked for again', async (_, fail) => {
    const list = listOf();
    getItems.mockImplementationOnce(fail);
    await list.refresh();
    expect([list.isLoading, list.level]).toEqual([false, { groups: [TUBE], items: [], failure: 'level' }]);
    await list.tryAgain();
    getItems.mockImplementationOnce(fail);
    await list.showMore();
    expect(list.level).toMatchObject({ items: ['top  0'], failure: 'page' });
    await list.tryAgain();
    expect(list.level).toMatchObject({ items: ['top  0', 'top  1'], failure: undefined });
  });

  it('offline leaves the list as it is', async () => {
    const isReachable = vi.fn().mockResolvedValue(false);
    const list = listOf({ isReachable });
    await list.refresh();
    expect([list.isLoading, list.level.failure]).toEqual([false, 'level']);
    isReachable.mockResolvedValueOnce(true);
    await list.tryAgain();
    const { level } = list;
    await Promise.all([list.open(TUBE), list.search('elbow'), list.showMore()]);
    expect([list.group, list.term, list.level]).toEqual([undefined, '', level]);
  });
});

it('levels that are kept need no network on the way back', async () => {
  const isReachable = vi.fn().mockResolvedValue(true);
  const list = listOf({ isReachable, keepsLevels: true });
  await list.refresh();
  await list.showMore();
  await list.open(TUBE);
  isReachable.mockResolvedValue(false);
  await list.leave();
  expect(list.level.items).toEqual(['top  0', 'top  1']);
  await list.open(TUBE);
  expect(list.level.items).toEqual(['Copper tube  0']);
});
