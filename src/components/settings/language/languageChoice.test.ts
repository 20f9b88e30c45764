/*
 * Checks the label and the selected choice together, for stored preferences on devices with
 * different languages.
 */
import { expect, it, vi } from 'vitest';
import { currentLanguageChoice, describeLanguage } from './languageChoice';

vi.spyOn(console, 'log').mockReturnValue();

// 'constructor' is a name that plain objects inherit, so this case fails if the language lookup
// accepts inherited keys.
it.each([
    [null, ['ru'], 'Automatic (Русский)', 'auto'],
    [null, ['de'], 'Automatic (English)', 'auto'],
    [null, ['de', 'pl'], 'Automatic (Polski)', 'auto'],
    [null, ['zh'], 'Automatic (中文(繁體))', 'auto'],
    ['ja', ['ru'], '日本語', 'ja'],
    ['constructor', ['ru'], 'Automatic', 'auto'],
])('%s on a device that speaks %j reads %s', (preferred, languages, detail, choice) => {
    // Every locale gets the script Hant, which is why 'zh' is expected to read as traditional
    // Chinese.
    const locales = () => languages.map((languageCode) => ({ languageCode, scriptCode: 'Hant' }));
    expect([describeLanguage(preferred, locales), currentLanguageChoice(preferred)]).toEqual([detail, choice]);
});
