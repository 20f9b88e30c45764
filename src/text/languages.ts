/** The languages of the app in the order of the language menu. */
export const SUPPORTED_LANGUAGES = {
    en: { code: 'en', nativeName: 'English', englishName: 'English' },
    ru: { code: 'ru', nativeName: 'Русский', englishName: 'Russian' },
    pl: { code: 'pl', nativeName: 'Polski', englishName: 'Polish' },
    es: { code: 'es', nativeName: 'Español', englishName: 'Spanish' },
    it: { code: 'it', nativeName: 'Italiano', englishName: 'Italian' },
    pt: { code: 'pt', nativeName: 'Português', englishName: 'Portuguese' },
    ca: { code: 'ca', nativeName: 'Català', englishName: 'Catalan' },
    'zh-Hans': { code: 'zh-Hans', nativeName: '中文(简体)', englishName: 'Chinese (Simplified)' },
    'zh-Hant': { code: 'zh-Hant', nativeName: '中文(繁體)', englishName: 'Chinese (Traditional)' },
    ja: { code: 'ja', nativeName: '日本語', englishName: 'Japanese' },
} as const;

/**
 * A new entry in the table widens this type by itself.
 */
export type LanguageCode = keyof typeof SUPPORTED_LANGUAGES;

/**
 * `Object.keys` keeps the order in which these entries are written, so the codes come in menu
 * order. It returns plain strings, hence the cast.
 */
export const SUPPORTED_LANGUAGE_CODES = Object.keys(SUPPORTED_LANGUAGES) as readonly LanguageCode[];

/** What the app speaks when neither the settings nor the device name a language it has. */
export const DEFAULT_LANGUAGE: LanguageCode = 'en';

/**
 * Looks at the table's own keys, so an inherited name such as `toString` is refused, as are null
 * and undefined.
 */
export function isSupportedLanguage(code: string | null | undefined): code is LanguageCode {
    return typeof code === 'string' && Object.hasOwn(SUPPORTED_LANGUAGES, code);
}

/**
 * Needs a code of the table: `ja` gives 日本語, while another string forced into the type would throw
 * on the missing entry.
 */
export function getLanguageNativeName(code: LanguageCode): string {
    return SUPPORTED_LANGUAGES[code].nativeName;
}

/**
 * For `zh-Hant` this is Chinese (Traditional).
 */
export function getLanguageEnglishName(code: LanguageCode): string {
    return SUPPORTED_LANGUAGES[code].englishName;
}
