import type { Phone } from '../phone.ts';
import { PluginError } from '../plugin.ts';
import { permissions } from './permissions.ts';

export function geolocation(phone: Phone) {
  const { checkPermissions, requestPermissions } = permissions(phone, {
    location: 'location',
    coarseLocation: 'location',
  });
  const needLocation = () => {
    if (!phone.settings.position) throw new PluginError('Location services are not enabled.', 'OS-PLUG-GLOC-0007');
  };
  return {
    checkPermissions() {
      needLocation();
      return checkPermissions();
    },
    requestPermissions(options: { permissions?: string[] }) {
      needLocation();
      return requestPermissions(options);
    },
    getCurrentPosition() {
      if (!phone.allows('location'))
        throw new PluginError('Location permission request was denied.', 'OS-PLUG-GLOC-0003');
      if (!phone.settings.position)
        throw new PluginError('Request to enable location was denied.', 'OS-PLUG-GLOC-0009');
      return {
        timestamp: Date.now(),
        coords: { accuracy: 10, altitude: 0, speed: 0, heading: null, ...phone.settings.position },
      };
    },
  };
}
