import { setAssetPath } from 'ionicons/components';

setAssetPath(document.baseURI);
