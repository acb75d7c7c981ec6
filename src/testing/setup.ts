import { setAssetPath } from '@ionic/core/components';
import { UserService } from '../app/services/server/user.service';
import './phone';

setAssetPath(document.baseURI);

// Many files share one browser, so each test leaves it as it was.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  Object.assign(UserService, { appVersion: '', companyID: 0 });
  document.body.replaceChildren();
});
