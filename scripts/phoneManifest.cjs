// What the Android project needs and no option of app.config.ts gives. `expo prebuild` applies it.
const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins');

const RULES = 'data_extraction_rules';
const PLACES = ['root', 'file', 'database', 'sharedpref', 'external'];
const nothing = PLACES.map((domain) => `        <exclude domain="${domain}" path="." />`);

const rules = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
    <cloud-backup>
${nothing.join('\n')}
    </cloud-backup>
    <device-transfer>
${nothing.join('\n')}
    </device-transfer>
</data-extraction-rules>
`;

/**
 * Since Android 12 "allowBackup" stops no move from phone to phone. It would copy the files without the keys that open
 * them, and the new phone would take an account's old state for its own.
 */
function withoutTransfers(config) {
    const withRules = withDangerousMod(config, [
        'android',
        (project) => {
            const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/res/xml');
            mkdirSync(folder, { recursive: true });
            writeFileSync(join(folder, `${RULES}.xml`), rules);
            return project;
        },
    ]);
    return withAndroidManifest(withRules, (project) => {
        const application = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
        application.$['android:dataExtractionRules'] = `@xml/${RULES}`;
        return project;
    });
}

/** Many keyboards bring keys to move about with. Connecting one would start the app anew, and lose what is half done. */
function withKeyboardsConnected(config) {
    return withAndroidManifest(config, (project) => {
        const activity = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults);
        const changes = new Set(activity.$['android:configChanges']?.split('|'));
        activity.$['android:configChanges'] = [...changes.add('navigation')].join('|');
        return project;
    });
}

module.exports = (config) => withKeyboardsConnected(withoutTransfers(config));
