import { getLocales } from 'expo-localization';
import type { DeviceLocale, TellLanguage } from './locales.types';

/** Where people write Chinese in the traditional script. */
const TRADITIONAL = ['TW', 'HK', 'MO'];

/**
 * The person's languages, the preferred one first. Some phones say "zh-TW" and not "zh-Hant-TW", and their engine has
 * no `Intl.Locale` that would fill in the script.
 */
export function deviceLocales(): DeviceLocale[] {
    return getLocales().map(({ languageCode, languageScriptCode, languageRegionCode }) => {
        const isTraditional = languageCode === 'zh' && TRADITIONAL.includes(languageRegionCode ?? '');
        return { languageCode, scriptCode: languageScriptCode ?? (isTraditional ? 'Hant' : null) };
    });
}

/** A phone speaks and draws all texts in the language of its system. */
export const tellLanguage: TellLanguage = () => {};
