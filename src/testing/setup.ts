import { TestBed } from '@angular/core/testing';
import { setAssetPath } from '@ionic/core/components';
import './phone';

setAssetPath(document.baseURI);
// The test environment has no layout, so there is nothing to scroll.
Element.prototype.scrollIntoView = () => {};
// The text editor reads the `innerText` of its buttons, which jsdom doesn't have.
Object.defineProperty(HTMLElement.prototype, 'innerText', {
  configurable: true,
  get(this: HTMLElement) {
    return this.textContent;
  },
  set(this: HTMLElement, text: string) {
    this.textContent = text;
  },
});

// The code of the app must not be imported at the top of this file. It loads Capacitor, which needs what `phone`
// prepares first.

// On a busy machine a page may take seconds to load and render.
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 10_000, ...options });

beforeEach(async () => {
  const { LOG_FILES } = await import('../app/base/basics/log.service');
  const { FileSystemPluginService } = await import('../app/base/device/file-system-plugin.service');
  const { withMessageKinds } = await import('./message-kinds');
  TestBed.configureTestingModule({
    providers: [{ provide: LOG_FILES, useExisting: FileSystemPluginService }, withMessageKinds()],
  });
});

// Many files share one browser, so each test leaves it as it was.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  const { UserService } = await import('../app/base/server/user.service');
  Object.assign(UserService, { appVersion: '', companyID: 0 });
  document.body.replaceChildren();
});

// Waits until pages have loaded all their code. Otherwise the rest would fail once the window is gone, although all
// tests have passed.
afterAll(() => vi.dynamicImportSettled());
