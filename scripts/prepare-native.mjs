// Runs before each `cap sync`. Writes the app's version into the native projects, by which a later version knows what
// data it finds, and adds what the phone requires of an app with these plugins. Except for the version, entries that
// exist already stay as they are.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const { version } = JSON.parse(readFileSync('package.json', 'utf8'));

const ANDROID_PERMISSIONS = {
  ACCESS_COARSE_LOCATION: '',
  ACCESS_FINE_LOCATION: '',
  CAMERA: '',
  // Only older phones ask for these, to keep photos in the gallery and to write documents.
  READ_EXTERNAL_STORAGE: ' android:maxSdkVersion="32"',
  WRITE_EXTERNAL_STORAGE: ' android:maxSdkVersion="29"',
};

const LOCATION = 'Adds the place to your clock-ons, clock-offs and travel, if your company asks for it.';

/** The reasons that an iPhone shows when it asks for a permission. Without them, it refuses or ends the app. */
const IPHONE_PERMISSIONS = {
  NSLocationWhenInUseUsageDescription: LOCATION,
  // Never shown, but the App Store wants it of the location plugin.
  NSLocationAlwaysAndWhenInUseUsageDescription: LOCATION,
  NSCameraUsageDescription: 'Lets you take photos for your jobs and scan barcodes.',
  NSPhotoLibraryUsageDescription: 'Lets you add photos from your library to your jobs.',
  NSPhotoLibraryAddUsageDescription: 'Keeps the photos that you take for your jobs in your library too.',
};

/** The maps apps and Square. An iPhone doesn't tell this app whether any others are installed. */
const IPHONE_APPS = ['maps', 'comgooglemaps', 'waze', 'square-commerce-v1'];

/** The scheme of the address by which Square returns to this app on an iPhone. */
const SCHEME = 'tarvexMobileSquare';

function edit(file, change) {
  if (existsSync(file)) writeFileSync(file, change(readFileSync(file, 'utf8')));
}

const addBefore = (place, text, name, entry) =>
  text.includes(name) ? text : text.replace(place, found => entry + found);

// The photo viewer's library is in no other repository, and its pages need data binding in the app itself.
edit('android/build.gradle', text =>
  addBefore(
    /(?<=allprojects \{[^}]*mavenCentral\(\))/,
    text,
    'jitpack.io',
    "\n        maven { url = 'https://jitpack.io' }",
  ),
);

edit('android/app/build.gradle', text => {
  // The store takes a release only with a higher number: 11.2.3 is 11002003, and so is 11.2.3-beta.1.
  const [release] = version.split('-');
  const code = release.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0);
  text = text.replace(/versionName ".*"/, `versionName "${version}"`).replace(/versionCode .*/, `versionCode ${code}`);
  return addBefore(/(?<=android \{)/, text, 'dataBinding', '\n    buildFeatures {\n        dataBinding = true\n    }');
});

// The photo viewer shares photos from this folder.
edit('android/app/src/main/res/xml/file_paths.xml', text =>
  addBefore('</paths>', text, '<files-path', '    <files-path name="files" path="." />\n'),
);

edit('android/app/src/main/AndroidManifest.xml', text => {
  for (const [permission, limit] of Object.entries(ANDROID_PERMISSIONS)) {
    const name = `android:name="android.permission.${permission}"`;
    text = addBefore('</manifest>', text, name, `    <uses-permission ${name}${limit} />\n`);
  }
  // Without this setting, Android 10 lets no app write documents.
  const storage = 'android:requestLegacyExternalStorage';
  return addBefore(/(?<=<application)\s/, text, storage, `\n        ${storage}="true"`);
});

edit('ios/App/App.xcodeproj/project.pbxproj', text =>
  text
    .replace(/MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${version};`)
    // The barcode scanner needs a later iOS than a new project has.
    .replace(/IPHONEOS_DEPLOYMENT_TARGET = 15.0;/g, 'IPHONEOS_DEPLOYMENT_TARGET = 15.5;'),
);

edit('ios/App/Podfile', text => text.replace("platform :ios, '15.0'", "platform :ios, '15.5'"));

edit('ios/App/App/Info.plist', text => {
  const end = /<\/dict>\s*<\/plist>/;
  for (const [permission, reason] of Object.entries(IPHONE_PERMISSIONS)) {
    const key = `<key>${permission}</key>`;
    text = addBefore(end, text, key, `\t${key}\n\t<string>${reason}</string>\n`);
  }
  const apps = '<key>LSApplicationQueriesSchemes</key>';
  text = addBefore(end, text, apps, `\t${apps}\n\t<array>\n\t</array>\n`);
  for (const app of IPHONE_APPS) {
    const name = `<string>${app}</string>`;
    text = addBefore(/(?<=<key>LSApplicationQueriesSchemes<\/key>\s*<array>)/, text, name, `\n\t\t${name}`);
  }
  const addresses = '<key>CFBundleURLTypes</key>';
  text = addBefore(end, text, addresses, `\t${addresses}\n\t<array>\n\t</array>\n`);
  const scheme = `<key>CFBundleURLSchemes</key><array><string>${SCHEME}</string></array>`;
  const place = /(?<=<key>CFBundleURLTypes<\/key>\s*<array>)/;
  return addBefore(place, text, SCHEME, `\n\t\t<dict>${scheme}</dict>`);
});
