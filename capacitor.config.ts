import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.tarvex.mobile',
  appName: 'Tarvex Mobile',
  webDir: 'dist/app',
  plugins: {
    // The app hides it once it can be used.
    SplashScreen: { launchAutoHide: false },
    PushNotifications: { presentationOptions: [] },
    CapacitorSQLite: { iosDatabaseLocation: 'Library/CapacitorDatabase' },
  },
};

export default config;
