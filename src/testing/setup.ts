import { setAssetPath } from '@ionic/core/components';

setAssetPath(document.baseURI);
