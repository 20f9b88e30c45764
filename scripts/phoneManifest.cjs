// What the Android project needs and no option of app.config.ts gives. `expo prebuild` applies it.
const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { AndroidConfig, withAndroidManifest, withDangerousMod, withMainActivity } = require('expo/config-plugins');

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

const IMPORTS = 'import android.os.Build\n';
const ON_CREATE = '  override fun onCreate(savedInstanceState: Bundle?) {\n';

const followedOnce = `  /** React Native asks for the intent at each start of its program, also when that is loaded anew after a log-out. */
  private val forgetIntent: () -> Unit = { setIntent(Intent()) }

  /** Where the process had ended this comes before the program runs, which then asks for it. */
  override fun onNewIntent(intent: Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }

  override fun onDestroy() {
    reactHost?.removeBeforeDestroyListener(forgetIntent)
    super.onDestroy()
  }

${ON_CREATE}    // Android keeps the intent that a task began with, and gives it again whenever it brings the activity back.
    val isFromRecents = (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromRecents) forgetIntent()
    reactHost?.addBeforeDestroyListener(forgetIntent)

`;

/** A link that was opened, such as a computer's that asks to be paired, must not come back by itself. */
function withLinksFollowedOnce(config) {
    return withMainActivity(config, (project) => {
        const activity = project.modResults;
        if (activity.contents.includes(followedOnce)) return project;
        if (!activity.contents.includes(IMPORTS) || !activity.contents.includes(ON_CREATE)) {
            throw new Error(
                'MainActivity is not the one that scripts/phoneManifest.cjs knows. Run "npx expo prebuild --clean"; if that fails too, the template has changed, and withLinksFollowedOnce has to follow it.',
            );
        }
        activity.contents = activity.contents
            .replace(IMPORTS, `import android.content.Intent\n${IMPORTS}`)
            .replace(ON_CREATE, followedOnce);
        return project;
    });
}

module.exports = (config) => withLinksFollowedOnce(withKeyboardsConnected(withoutTransfers(config)));
