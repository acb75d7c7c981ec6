import { ignoreSecondTaps } from './double-tap';

const PAGE = `
  <div id="page"><button id="add">Add <i id="icon"></i></button><button id="less"></button></div>
  <button id="create">Create</button>
  <ion-action-sheet><button id="choice"></button></ion-action-sheet><ion-toggle id="switch"></ion-toggle>
  <button data-quick id="back"></button><button data-quick id="back-below"></button>
  <label id="label">Paid <input type="checkbox" id="paid" /></label>`;

let time = 0;

/**
 * Taps at one place, where each time another element may lie, and gives the elements that heard of it. `taps` has the
 * milliseconds before each tap, the element, and for a mouse how many clicks it has counted.
 */
function tap(taps: string, pointerType = 'touch'): string {
  const heard: string[] = [];
  const hear = ({ target }: Event) => heard.push((target as Element).id);
  document.body.addEventListener('click', hear);
  for (const [pause, id, detail = 1] of taps.split(', ').map(each => each.split(' '))) {
    time += Number(pause);
    const element = document.getElementById(id!)!;
    element.dispatchEvent(Object.assign(new Event('pointerdown', { bubbles: true }), { pointerType }));
    const at = { clientX: 50, clientY: 50, detail: Number(detail) };
    const click = new MouseEvent('click', { bubbles: true, cancelable: true, ...at });
    element.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: time }));
  }
  document.body.removeEventListener('click', hear);
  return heard.join(', ');
}

describe('the second tap of a double tap', () => {
  beforeAll(ignoreSecondTaps);
  beforeEach(() => void (document.body.innerHTML = PAGE));
  afterEach(() => void (document.body.innerHTML = ''));

  it.each([
    ['is ignored on what has taken the place of the first', '9999 add, 650 create', 'add'],
    ['counts once the technician can have read what is there now', '9999 add, 400 create, 350 create', 'add, create'],
    ['is ignored however often it is tried while the page changes', '9999 add, 200 page, 600 create', 'add, page'],
    ['counts on the same button, whatever part of it is hit', '9999 add, 100 icon, 100 add', 'add, icon, add'],
    ['counts if the first one has only missed the button', '9999 add, 9999 page, 300 less', 'add, page, less'],
    ['leaves one page, not two', '9999 back, 100 back, 350 back-below, 100 back-below', 'back, back-below'],
    ['counts beneath a sheet as soon as that has gone', '9999 choice, 450 create, 100 create', 'choice, create'],
    ['turns a switch beneath a sheet even sooner', '9999 choice, 300 switch, 100 switch', 'choice, switch'],
    ['is not the click that a label passes on', '9999 label', 'label, paid'],
  ])('%s', (_, taps, heard) => expect(tap(taps)).toBe(heard));

  it('is none after the page was scrolled', () => {
    tap('9999 add');
    window.dispatchEvent(new Event('pointercancel'));
    expect(tap('100 create')).toBe('create');
  });

  it('is told by a mouse', () => expect(tap('9999 add 1, 1 create 1, 1 add 2', 'mouse')).toBe('add, create'));
});
