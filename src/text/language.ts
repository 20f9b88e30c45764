import { deviceLocales, tellLanguage } from '@/platform/system/locales';
import type { DeviceLocale } from '@/platform/system/locales.types';
import { loadSettings } from '@/sync/storage/persistence';
import { DEFAULT_LANGUAGE, isSupportedLanguage, type LanguageCode } from './languages';

function chineseVariant({ scriptCode }: DeviceLocale): LanguageCode {
    const variant = scriptCode === 'Hans' ? 'zh-Hans' : scriptCode === 'Hant' ? 'zh-Hant' : null;
    console.log(`[i18n] Chinese script code: ${scriptCode} -> ${variant}`);
    if (variant) {
        console.log(`[i18n] Using Chinese variant: ${variant}`);
        return variant;
    }
    console.log('[i18n] Falling back to simplified Chinese: zh-Hans');
    return 'zh-Hans';
}

/** The person's own choice, else the first language of the device that the app has. */
export function chooseLanguage(preferred: string | null, readLocales: () => DeviceLocale[]): LanguageCode {
    if (isSupportedLanguage(preferred)) {
        console.log(`[i18n] Using preferred language: ${preferred}`);
        return preferred;
    }
    const locales = readLocales();
    console.log(
        '[i18n] Device locales:',
        locales.map(({ languageCode }) => languageCode),
    );
    for (const locale of locales) {
        if (locale.languageCode === 'zh') return chineseVariant(locale);
        if (isSupportedLanguage(locale.languageCode)) {
            console.log(`[i18n] Using device locale: ${locale.languageCode}`);
            return locale.languageCode;
        }
    }
    return DEFAULT_LANGUAGE;
}

// Other modules look up texts while they load. So the language is chosen here, before any of them, and stays the same
// until the app starts again.
const currentLanguage = chooseLanguage(loadSettings().settings.preferredLanguage, deviceLocales);
console.log(`[i18n] Final language: ${currentLanguage}`);
tellLanguage(currentLanguage);

export function getCurrentLanguage(): LanguageCode {
    return currentLanguage;
}
