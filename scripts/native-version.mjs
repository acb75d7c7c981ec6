// After `cap sync`: the native projects get the app's version, by which a later one knows what data it finds.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
for (const [file, old, current] of [
  ['android/app/build.gradle', /versionName ".*"/, `versionName "${version}"`],
  ['ios/App/App.xcodeproj/project.pbxproj', /MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${version};`],
])
  if (existsSync(file)) writeFileSync(file, readFileSync(file, 'utf8').replace(old, current));
