import type { DeviceLocale, TellLanguage } from './locales.types';

/**
 * The person's languages, the preferred one first. A browser says "zh-TW" where the phone says "zh-Hant-TW", so the
 * script is filled in. Node has no user, and so no languages, whatever its machine speaks.
 */
export function deviceLocales(): DeviceLocale[] {
    if (typeof window === 'undefined') return [];
    return window.navigator.languages.flatMap((tag) => {
        try {
            const locale = new Intl.Locale(tag).maximize();
            return [{ languageCode: locale.language, scriptCode: locale.script ?? null }];
        } catch {
            // A browser passes on what its system says, such as "en-US@posix".
            return [];
        }
    });
}

/** Without it a screen reader takes an English voice, and Chinese is drawn with Japanese forms of its letters. */
export const tellLanguage: TellLanguage = (code) => {
    if (typeof document !== 'undefined') document.documentElement.lang = code;
};
