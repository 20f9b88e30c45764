// What the Android project needs and no option of app.config.ts gives. `expo prebuild` applies it.
const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const {
    AndroidConfig,
    withAndroidManifest,
    withAndroidStyles,
    withDangerousMod,
    withGradleProperties,
} = require('expo/config-plugins');
const {
    withAnimationsStopped,
    withCrashesEnded,
    withHttpClient,
    withLinksFollowedOnce,
    withWheelTurned,
} = require('./phoneCode.cjs');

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
 * Keeps the app's data from being copied to a new phone, which "allowBackup" does not prevent since Android 12. The
 * files would arrive without the keys that open them, and the new phone would take an account's old state for its own.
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

/**
 * Keeps the app running when a keyboard is connected. Many keyboards have navigation keys, and such a change of the
 * phone would start the app anew and lose what is half done.
 */
function withKeyboardsConnected(config) {
    return withAndroidManifest(config, (project) => {
        const activity = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults);
        const changes = new Set(activity.$['android:configChanges']?.split('|'));
        activity.$['android:configChanges'] = [...changes.add('navigation')].join('|');
        return project;
    });
}

const CAMERAS = ['android.hardware.camera', 'android.hardware.camera.autofocus'];

/**
 * Lets stores offer the app to devices without a camera at the back, such as many Chromebooks. The permission for the
 * camera asks for one with autofocus unless the manifest says otherwise.
 */
function withAnyCamera(config) {
    return withAndroidManifest(config, (project) => {
        const { manifest } = project.modResults;
        const others = (manifest['uses-feature'] ?? []).filter(({ $ }) => !CAMERAS.includes($['android:name']));
        const optional = CAMERAS.map((name) => ({ $: { 'android:name': name, 'android:required': 'false' } }));
        manifest['uses-feature'] = [...others, ...optional];
        return project;
    });
}

/**
 * React Native makes a text as wide as the advances of its letters, but Android 15 breaks lines by the letters' ink.
 * The last word would go to a line that nobody sees.
 */
function withLastWords(config) {
    return withAndroidStyles(config, (project) => {
        project.modResults = AndroidConfig.Styles.assignStylesValue(project.modResults, {
            add: true,
            parent: AndroidConfig.Styles.getAppThemeGroup(),
            name: 'android:useBoundsForWidth',
            value: 'false',
            targetApi: '35',
        });
        return project;
    });
}

function withGradleProperty(config, name, value) {
    return withGradleProperties(config, (project) => {
        AndroidConfig.BuildProperties.updateAndroidBuildProperty(project.modResults, name, value);
        return project;
    });
}

/** A release build checks the sources of all libraries, for which the template's memory may not be enough. */
const withMemoryToBuild = (config) =>
    withGradleProperty(config, 'org.gradle.jvmargs', '-Xmx3072m -XX:MaxMetaspaceSize=1024m');

/**
 * Expo drops events that come before its load is ready, such as the tap on a notification that has started the process.
 * By default the load also waits for updates, which are off.
 */
const withTapsHeard = (config) => withGradleProperty(config, 'EX_UPDATES_ANDROID_DELAY_LOAD_APP', 'false');

const additions = [
    withoutTransfers,
    withKeyboardsConnected,
    withAnyCamera,
    withLastWords,
    withMemoryToBuild,
    withTapsHeard,
    withLinksFollowedOnce,
    withAnimationsStopped,
    withHttpClient,
    withCrashesEnded,
    withWheelTurned,
];

module.exports = (config) => additions.reduce((changed, addition) => addition(changed), config);
