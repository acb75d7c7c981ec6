import { EnvironmentProviders, NgZone, Provider } from '@angular/core';
import { ConfigToken } from '@ionic/angular/config';
import { provideIonicAngular } from '@ionic/angular/provide';

/** Ionic with the settings of this app. */
export const provideIonic = (): (Provider | EnvironmentProviders)[] => [
  provideIonicAngular(),
  {
    provide: ConfigToken,
    useFactory: (zone: NgZone) => ({
      focusManagerPriority: ['heading', 'content'],
      // Ionic calls the buttons of alerts, action sheets and toasts through this function. Outside of Angular's zone, a
      // page that a button opens may stay empty.
      _zoneGate: (handler: () => unknown) => zone.run(handler),
    }),
    deps: [NgZone],
  },
];
