import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.tarvex.mobile',
  appName: 'Tarvex Mobile',
  webDir: 'dist/app',
  plugins: {
    // The app itself hides the splash screen once it can be used.
    SplashScreen: { launchAutoHide: false },
    PushNotifications: { presentationOptions: [] },
    // The database isn't encrypted. With Android's default the plugin keeps a key that no restored backup can read, and
    // then opens no database.
    CapacitorSQLite: { iosDatabaseLocation: 'Library/CapacitorDatabase', androidIsEncryption: false },
  },
};

export default config;
