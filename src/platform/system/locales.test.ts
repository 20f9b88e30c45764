/*
 * Checks `deviceLocales` in both its forms: the browser's, which reads `navigator.languages`, and
 * the phone's, which asks the mocked `getLocales`.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceLocales } from './locales';

const asked = vi.hoisted(() => vi.fn());
vi.mock('expo-localization', () => ({ getLocales: asked }));

it('a language that is not well-formed is skipped', () => {
    vi.stubGlobal('window', { navigator: { languages: ['en-US@posix', '', 'zh-TW'] } });
    onTestFinished(() => void vi.unstubAllGlobals());
    expect(deviceLocales()).toEqual([{ languageCode: 'zh', scriptCode: 'Hant' }]);
});

it('on a phone that names no script the region tells how Chinese is written', async () => {
    // The ending ".ts" picks the phone's file, while the import at the top gets the browser's.
    const phone = await import('./locales.ts');
    // Each tag is language, script and region, and a piece left out becomes null: 'zh--TW' has the
    // region TW and no script.
    const scripts = ['zh--TW', 'zh--HK', 'zh--MO', 'zh--CN', 'zh--', 'zh-Hans-HK', 'en--HK'].map((tag) => {
        const [languageCode, script, region] = tag.split('-');
        const codes = { languageScriptCode: script || null, languageRegionCode: region || null };
        asked.mockReturnValueOnce([{ languageCode, ...codes }]);
        return phone.deviceLocales()[0]?.scriptCode;
    });
    // A script that is named wins over the region, so 'zh-Hans-HK' stays 'Hans'. 'en--HK' gets
    // none, because the region counts for Chinese only.
    expect(scripts).toEqual(['Hant', 'Hant', 'Hant', null, null, 'Hans', null]);
});
