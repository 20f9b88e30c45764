import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';

test('the manifest that a prebuild makes keeps the app running and its files on the phone', () => {
    const told = execFileSync('npx', ['expo', 'config', '--type', 'introspect', '--json'], {
        cwd: fileURLToPath(new URL('..', import.meta.url)),
        encoding: 'utf8',
        shell: process.platform === 'win32',
    });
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
