import { Icon, addIcons } from './icon';

const shape = (id: string) => `<svg xmlns="http://www.w3.org/2000/svg"><path id="${id}"/></svg>`;

const drawn = (icon: Element) => icon.shadowRoot!.querySelector('path')?.id;

// In other specs, `ion-icon` may already be Ionic's own element.
customElements.define('tested-icon', class extends Icon {});
const create = (): Icon => document.createElement('tested-icon') as Icon;

describe('Icon', () => {
  afterEach(() => vi.restoreAllMocks());

  it('draws at once what is part of the code, by name or as the image itself', () => {
    addIcons({ play: `data:image/svg+xml;utf8,${shape('play')}` });
    const icon = create();
    icon.name = 'play';
    expect(drawn(icon)).toBe('play');
    icon.icon = `data:image/svg+xml;utf8,${shape('chevron')}`;
    expect(drawn(icon)).toBe('chevron');
    icon.icon = 'play';
    expect(drawn(icon)).toBe('play');
  });

  it('reads each file once, and again after a failure', async () => {
    const fetch = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new Error('gone'));
    fetch.mockImplementation(async file => new Response(shape(String(file))));
    const [first, second, third] = [create(), create(), create()];
    first.name = 'alarm';
    await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(1));
    await new Promise(resolve => setTimeout(resolve));
    second.name = 'alarm';
    third.name = 'alarm';
    await vi.waitFor(() => expect([second, third].map(drawn)).toEqual(['svg/alarm.svg', 'svg/alarm.svg']));
    expect(fetch).toHaveBeenCalledTimes(2);
  });

  it('shows the last of two names, whichever file comes first', async () => {
    let answerLate!: (answer: Response) => void;
    vi.spyOn(window, 'fetch').mockImplementation(file =>
      file === 'svg/slow.svg'
        ? new Promise(resolve => (answerLate = resolve))
        : Promise.resolve(new Response(shape('quick'))),
    );
    const icon = create();
    icon.name = 'slow';
    icon.name = 'quick';
    await vi.waitFor(() => expect(drawn(icon)).toBe('quick'));
    answerLate(new Response(shape('slow')));
    await new Promise(resolve => setTimeout(resolve));
    expect(drawn(icon)).toBe('quick');
  });

  it('changes its colour and keeps its other classes', () => {
    const icon = create();
    icon.className = 'disc';
    icon.color = 'success';
    icon.color = 'danger';
    expect(icon.className).toBe('disc ion-color ion-color-danger');
    icon.color = undefined;
    expect(icon.className).toBe('disc');
  });
});
