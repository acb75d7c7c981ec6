import { setAssetPath } from '@ionic/core/components';
import './phone';

setAssetPath(document.baseURI);

// On a busy machine a page may take seconds to load and render.
vi.setConfig({ testTimeout: 30_000 });

// Many files share one browser, so each test leaves it as it was.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  // Imported here: Capacitor, which comes with it, must find what `phone` has prepared.
  const { UserService } = await import('../app/base/server/user.service');
  Object.assign(UserService, { appVersion: '', companyID: 0 });
  document.body.replaceChildren();
});
