/*
 * Holds the font list given to expo-font against the families in `FontFamilies`, then looks for
 * each listed file on disk.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { FontFamilies } from '@/constants/Typography';
import appConfig from '../../app.config';

type FontPlugin = [string, { android: { fonts: { fontFamily: string; fontDefinitions: { path: string }[] }[] } }];

test('every typeface is part of the Android app: without its file, bold text would show in the system’s own', () => {
    const [, { android }] = appConfig.plugins.find(([name]) => name === 'expo-font') as FontPlugin;
    const used = Object.values(FontFamilies).flatMap((family) => Object.values(family));
    const builtIn = android.fonts.map(({ fontFamily }) => fontFamily);
    // Equal sorted lists fail on a family missing from either side or listed twice; `systemMono`
    // is added because the plugin brings no file for it.
    expect([...builtIn, FontFamilies.legacy.systemMono].sort()).toEqual(used.sort());
    const files = android.fonts.flatMap(({ fontDefinitions }) => fontDefinitions.map(({ path }) => path));
    expect(files.filter((path) => !existsSync(path))).toEqual([]);
});
