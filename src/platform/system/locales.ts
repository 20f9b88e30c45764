import { getLocales } from 'expo-localization';
import type { DeviceLocale } from './locales.types';

/** The person's languages, the preferred one first. */
export function deviceLocales(): DeviceLocale[] {
    return getLocales().map(({ languageCode, languageScriptCode }) => ({
        languageCode,
        scriptCode: languageScriptCode,
    }));
}
