import { deviceLocales } from '@/platform/system/locales';
import { chooseLanguage } from '@/text/language';
import { getLanguageNativeName, isSupportedLanguage, type LanguageCode } from '@/text/languages';
import { t } from '@/text/t';

export type LanguageChoice = LanguageCode | 'auto';

/** Another device may have stored a language that this version lacks. It counts as "auto". */
export function currentLanguageChoice(preferred: string | null): LanguageChoice {
    return isSupportedLanguage(preferred) ? preferred : 'auto';
}

/** The name of the language that the app uses on this device when none is chosen. */
export function automaticLanguageName(readLocales = deviceLocales): string {
    return getLanguageNativeName(chooseLanguage(null, readLocales));
}

export function describeLanguage(preferred: string | null, readLocales = deviceLocales): string {
    if (isSupportedLanguage(preferred)) return getLanguageNativeName(preferred);
    const automatic = t('settingsLanguage.automatic');
    return preferred === null ? `${automatic} (${automaticLanguageName(readLocales)})` : automatic;
}
