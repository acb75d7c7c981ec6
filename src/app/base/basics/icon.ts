const IMAGE = 'data:image/svg+xml;utf8,';

const style = document.createElement('style');
style.textContent = `
  :host {
    display: inline-block;
    box-sizing: content-box !important;
    width: 1em;
    height: 1em;
    font-size: 1em;
    contain: layout style;
    fill: currentColor;
  }
  :host(.ion-color) { color: var(--ion-color-base) !important }
  svg { display: block; width: 100%; height: 100%; stroke: currentColor }
  .ionicon-fill-none { fill: none }
  .ionicon-stroke-width { stroke-width: 32px }
`;

/** The icons that were read, by the address of their file. Each file is read only once. */
const images = new Map<string, string | Promise<string>>();

const read = async (file: string): Promise<string> => {
  const image = await fetch(file).then(
    answer => (answer.ok ? answer.text() : ''),
    () => '',
  );
  images.set(file, image);
  return image;
};

/**
 * Replaces Ionic's own icon, also inside Ionic's components. Theirs is drawn in many steps, which takes too long on a
 * first page with thirty icons.
 */
export class Icon extends HTMLElement {
  private source = '';

  constructor() {
    super();
    this.attachShadow({ mode: 'open' });
  }

  connectedCallback(): void {
    if (!this.hasAttribute('role')) this.setAttribute('role', 'img');
  }

  get name(): string | null {
    return this.getAttribute('name');
  }

  set name(name: string | null | undefined) {
    if (!name) return;
    this.setAttribute('name', name);
    void this.draw(`svg/${name}.svg`);
  }

  /** The image itself, or its name. */
  set icon(icon: string | undefined) {
    if (icon?.startsWith(IMAGE)) void this.draw(icon);
    else this.name = icon;
  }

  set color(color: string | undefined) {
    this.classList.remove(...[...this.classList].filter(name => name.startsWith('ion-color')));
    if (color) this.classList.add('ion-color', `ion-color-${color}`);
  }

  private async draw(source: string): Promise<void> {
    this.source = source;
    let image = source.startsWith(IMAGE) ? source.slice(IMAGE.length) : images.get(source);
    if (!image) images.set(source, (image = read(source)));
    if (typeof image !== 'string') image = await image;
    if (source !== this.source) return;
    this.shadowRoot!.innerHTML = image;
    this.shadowRoot!.append(style.cloneNode(true));
  }
}

// The specs of many pages run in one window, in which a name can be defined only once.
if (!customElements.get('ion-icon')) customElements.define('ion-icon', Icon);

/**
 * Adds icons that are part of the code. They show at once, while an icon that is read from a file appears a moment
 * later.
 */
export const addIcons = (icons: Record<string, string>): void => {
  for (const [name, icon] of Object.entries(icons)) images.set(`svg/${name}.svg`, icon.slice(IMAGE.length));
};
