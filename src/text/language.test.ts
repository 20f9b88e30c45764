/*
 * Tests the choice of a language first as a plain function of a preference and the device's list,
 * then as the value that the module fixes while it loads. What goes to the console is caught in
 * `logged`, which is emptied before each test. The last test needs a second copy of the module,
 * since the first one keeps its choice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DeviceLocale } from '@/platform/system/locales.types';
import { chooseLanguage } from './language';

const logged: unknown[][] = [];
beforeEach(() => {
    logged.length = 0;
    vi.spyOn(console, 'log').mockImplementation((...line) => void logged.push(line));
});
afterEach(() => {
    vi.restoreAllMocks();
});

/** "zh-Hant" as the device gives it; "?" is a locale without a language. */
function locale(tag: string): DeviceLocale {
    const [languageCode = null, scriptCode = null] = tag === '?' ? [] : tag.split('-');
    return { languageCode, scriptCode };
}

// `toString` is a name that plain objects inherit; it must not pass for a language.
test.each([
    ['ja', 'ru', 'ja'],
    ['tlh', 'ru', 'ru'],
    ['toString', 'ru', 'ru'],
    [null, 'de zh-Hant en', 'zh-Hant'],
    [null, 'fr es en', 'es'],
    [null, 'de', 'en'],
    [null, '', 'en'],
    [null, '? pl', 'pl'],
    [null, 'zh-Hans ja', 'zh-Hans'],
    [null, 'zh ja', 'zh-Hans'],
])('preferring %s on a device in "%s" gives %s', (preferred, device, expected) => {
    expect(chooseLanguage(preferred, () => device.split(' ').filter(Boolean).map(locale))).toBe(expected);
});

test('the console tells how Chinese without a script was read', () => {
    chooseLanguage(null, () => [locale('zh')]);
    expect(logged).toEqual([
        ['[i18n] Device locales:', ['zh']],
        ['[i18n] Chinese script code: null -> null'],
        ['[i18n] Falling back to simplified Chinese: zh-Hans'],
    ]);
});

test('a language stored in the settings holds from the next start', async () => {
    const { loadSettings, saveSettings } = await import('@/sync/storage/persistence');
    const { getCurrentLanguage } = await import('./language');
    const { settings } = loadSettings();
    saveSettings({ ...settings, preferredLanguage: 'ja' }, 1);
    expect(getCurrentLanguage()).toBe('en');

    // Loading the module anew plays a restart. The mock hands it the same `loadSettings` as
    // before, so it reads what was just saved.
    vi.resetModules();
    vi.doMock('@/sync/storage/persistence', () => ({ loadSettings }));
    expect((await import('./language')).getCurrentLanguage()).toBe('ja');
});
