import { en, type TextTable } from './en';
import type { LanguageCode } from './languages';

/** A language whose own table is still to come speaks English. */
export const tables: Readonly<Record<LanguageCode, TextTable>> = {
    en,
    ru: en,
    pl: en,
    es: en,
    it: en,
    pt: en,
    ca: en,
    'zh-Hans': en,
    'zh-Hant': en,
    ja: en,
};
