/*
 * Runs Expo's command line and checks the Android project that it derives from the app's
 * configuration. The first test only asks for the resulting manifest. The second generates a
 * project in a temporary copy, compares the files with patterns, then generates again on top of
 * the result and at last on top of an altered class. Its steps share one `android` folder, so
 * their order matters.
 */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const project = fileURLToPath(new URL('..', import.meta.url));
/**
 * Returns what the command printed. A command that fails makes this throw with its error output in
 * the message, which the last check of the second test relies on. On Windows `npx` is a command
 * script and needs a shell.
 */
const expo = (cwd, ...words) =>
    execFileSync('npx', ['expo', ...words], {
        cwd,
        encoding: 'utf8',
        env: { ...process.env, CI: '1', EXPO_OFFLINE: '1' },
        stdio: 'pipe',
        shell: process.platform === 'win32',
    });

test('the manifest that a prebuild makes keeps the app running, its files on the phone, and pushes in its channel, and asks for no camera', () => {
    const told = expo(project, 'config', '--type', 'introspect', '--json');
    // Other lines may come before the JSON, so the text is read from the first brace on.
    const { manifest } = JSON.parse(told.slice(told.indexOf('{')))._internal.modResults.android.manifest;
    const [application] = manifest.application;
    expect(application.$).toMatchObject({
        'android:allowBackup': 'false',
        'android:dataExtractionRules': '@xml/data_extraction_rules',
    });
    // Split into whole entries, because as plain text `keyboard` would be found in
    // `keyboardHidden` too.
    const changes = application.activity[0].$['android:configChanges'].split('|');
    expect(changes).toEqual(expect.arrayContaining(['keyboard', 'keyboardHidden', 'navigation', 'screenSize']));
    // React Native does not follow a change of the density, so the app has to be started anew.
    expect(changes).not.toContain('density');
    const fallback = 'com.google.firebase.messaging.default_notification_channel_id';
    expect(application['meta-data']).toContainEqual({
        $: { 'android:name': fallback, 'android:value': 'default' },
    });
    // Features that are not required leave no phone out for lacking them. The list is compared as
    // a whole: a further feature fails, and so does a manifest without features, which gives
    // undefined here.
    const features = manifest['uses-feature']?.map(({ $ }) => [$['android:name'], $['android:required']]);
    expect(features).toEqual([
        ['android.hardware.camera', 'false'],
        ['android.hardware.camera.autofocus', 'false'],
    ]);
});

test('a prebuild makes a project that builds, keeps its line and comes back as it was; the next one changes nothing', () => {
    const copy = mkdtempSync(join(tmpdir(), 'ombrix-prebuild-'));
    onTestFinished(() => rmSync(copy, { recursive: true }));
    for (const name of ['app.config.ts', 'package.json', 'assets', 'scripts', 'src/constants']) {
        cpSync(join(project, name), join(copy, name), { recursive: true });
    }
    // A link saves copying the packages, and removing the folder later takes away only the link.
    symlinkSync(join(project, 'node_modules'), join(copy, 'node_modules'), 'junction');
    const build = JSON.parse(readFileSync(join(copy, 'src/constants/build.json'), 'utf8'));
    // The checks below rest on these values: 1.20.3 gives the version code 1 * 1000000 + 20 * 1000
    // + 3 = 1020003, and the package `a.b` puts the classes in `java/a/b`.
    const changed = { ...build, version: '1.20.3', androidPackage: 'a.b' };
    writeFileSync(join(copy, 'src/constants/build.json'), JSON.stringify(changed));
    const main = 'app/src/main';
    const places = {
        gradle: 'app/build.gradle',
        properties: 'gradle.properties',
        manifest: `${main}/AndroidManifest.xml`,
        styles: `${main}/res/values/styles.xml`,
        activity: `${main}/java/a/b/MainActivity.kt`,
        application: `${main}/java/a/b/MainApplication.kt`,
    };
    const generate = () => {
        expo(copy, 'prebuild', '--platform', 'android', '--no-install');
        const read = ([name, place]) => [name, readFileSync(join(copy, 'android', place), 'utf8')];
        return Object.fromEntries(Object.entries(places).map(read));
    };
    const first = generate();
    const { gradle, properties, styles, activity, application } = first;
    expect(gradle).toMatch(/^ +versionCode 1020003$/m);
    expect(properties).toMatch(/^org\.gradle\.jvmargs=-Xmx3072m -XX:MaxMetaspaceSize=1024m$/m);
    expect(properties).toMatch(/^EX_UPDATES_ANDROID_DELAY_LOAD_APP=false$/m);
    const theme = styles.split('</style>').find((style) => style.includes('name="AppTheme"'));
    expect(theme).toMatch(/<item name="android:useBoundsForWidth"[^>]*>false</);

    expect(activity).toContain('import android.content.Intent\n');
    // The intent has to be forgotten before the call that reads it.
    expect(activity).toMatch(
        /fun onCreate\(savedInstanceState: Bundle\?\) \{[^}]+ forgetIntent\(\)\n[^}]+ super\.onCreate\(null\)\n {2}\}/,
    );
    expect(activity).toMatch(/fun onNewIntent\(intent: Intent\) \{\n +setIntent\(intent\)/);
    expect(activity).toMatch(/fun onStart\(\) \{[^}]+worklets\?\.onHostResume\(\)/);
    expect(activity).toMatch(/fun onStop\(\) \{[^}]+\.currentActivity == this\) worklets\?\.onHostPause\(\)/);

    const [host, onCreate] = application.split('override fun onCreate()');
    expect(host).toMatch(/by lazy \{.+addBeforeDestroyListener \{.+LifecycleState\.BEFORE_CREATE.+throw /s);
    // `sortedBy` keeps the order of equals, so the last sort weighs most: addresses in `silent` go
    // to the end, and within both groups IPv6 comes last.
    expect(onCreate).toMatch(/sortedBy \{ it is Inet6Address \}\.sortedBy \{ it in silent \}.+fun connectFailed\(/s);
    expect(onCreate).toMatch(
        /setOkHttpClientFactory \{.+\.dns\(addresses\).+\.eventListener\(addresses\).+\.build\(\)/s,
    );

    expect(onCreate).toMatch(
        /addViewsListener\(.+setOnGenericMotionListener \{.+\.scrollBy\(0, .+setOf\("turned-list"\)/s,
    );

    // This run finds the changes of the first one in place, and must neither repeat nor lose them.
    expect(generate()).toEqual(first);

    // A class that another version of these scripts has changed must not be changed a second time.
    const older = join(copy, 'android', places.activity);
    writeFileSync(older, activity.replace('worklets?.onHostPause()', 'worklets?.pause()'));
    expect(generate).toThrow('Run "npx expo prebuild --clean"');
}, 120_000);
