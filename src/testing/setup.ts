import { setAssetPath } from '@ionic/core/components';
import './phone';

setAssetPath(document.baseURI);

// Many files share one browser, so each test leaves it as it was.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});
