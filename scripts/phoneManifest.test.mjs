import { execFileSync } from 'node:child_process';
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const project = fileURLToPath(new URL('..', import.meta.url));
const expo = (cwd, ...words) =>
    execFileSync('npx', ['expo', ...words], {
        cwd,
        encoding: 'utf8',
        env: { ...process.env, CI: '1', EXPO_OFFLINE: '1' },
        shell: process.platform === 'win32',
    });

test('the manifest that a prebuild makes keeps the app running and its files on the phone', () => {
    const told = expo(project, 'config', '--type', 'introspect', '--json');
    const { manifest } = JSON.parse(told.slice(told.indexOf('{')))._internal.modResults.android.manifest;
    const [application] = manifest.application;
    expect(application.$).toMatchObject({
        'android:allowBackup': 'false',
        'android:dataExtractionRules': '@xml/data_extraction_rules',
    });
    const changes = application.activity[0].$['android:configChanges'].split('|');
    expect(changes).toEqual(expect.arrayContaining(['keyboard', 'keyboardHidden', 'navigation', 'screenSize']));
    // React Native follows no change of the density: only a new start does.
    expect(changes).not.toContain('density');
});

test('a prebuild makes an activity that follows a link once, and numbers the version; the next one changes nothing', () => {
    const copy = mkdtempSync(join(tmpdir(), 'ombrix-prebuild-'));
    onTestFinished(() => rmSync(copy, { recursive: true }));
    for (const name of ['app.config.ts', 'package.json', 'assets', 'scripts', 'src/constants']) {
        cpSync(join(project, name), join(copy, name), { recursive: true });
    }
    symlinkSync(join(project, 'node_modules'), join(copy, 'node_modules'), 'junction');
    const build = JSON.parse(readFileSync(join(copy, 'src/constants/build.json'), 'utf8'));
    const changed = { ...build, version: '1.20.3', androidPackage: 'a.b' };
    writeFileSync(join(copy, 'src/constants/build.json'), JSON.stringify(changed));
    const generate = () => {
        expo(copy, 'prebuild', '--platform', 'android', '--no-install');
        const files = ['build.gradle', 'src/main/java/a/b/MainActivity.kt'];
        return files.map((name) => readFileSync(join(copy, 'android/app', name), 'utf8'));
    };
    const [gradle, activity] = generate();
    expect(gradle).toMatch(/^ +versionCode 1020003$/m);
    expect(activity).toContain('import android.content.Intent\n');
    // What reads the intent as the activity is created has to find it forgotten.
    expect(activity).toMatch(
        /fun onCreate\(savedInstanceState: Bundle\?\) \{[^}]+ forgetIntent\(\)\n[^}]+ super\.onCreate\(null\)\n {2}\}/,
    );
    expect(activity).toMatch(/fun onNewIntent\(intent: Intent\) \{\n +setIntent\(intent\)/);
    expect(generate()).toEqual([gradle, activity]);
}, 120_000);
