import type { LanguageCode } from './languages';
import { en, type TextTable } from './tables/en';

/** Each builds its table when it is called: the languages that nobody reads cost no time at the start. */
export const tables: Readonly<Record<LanguageCode, () => TextTable>> = {
    en: () => en,

    ru: () => en,
    pl: () => en,
    es: () => en,

    it: () => en,
    pt: () => en,
    ca: () => en,

    'zh-Hans': () => en,
    'zh-Hant': () => en,
    ja: () => en,
};
