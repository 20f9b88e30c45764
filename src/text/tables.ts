import type { LanguageCode } from './languages';
import { ca } from './tables/ca';
import { en, type TextTable } from './tables/en';
import { es } from './tables/es';
import { it } from './tables/it';
import { ja } from './tables/ja';
import { pl } from './tables/pl';
import { pt } from './tables/pt';
import { ru } from './tables/ru';
import { zhHans } from './tables/zhHans';
import { zhHant } from './tables/zhHant';

/** Each function builds its table when it is called, so the languages that nobody uses cost no time at the start. */
export const tables: Readonly<Record<LanguageCode, () => TextTable>> = {
    en: () => en,
    ru,
    pl,
    es,
    it,
    pt,
    ca,
    'zh-Hans': zhHans,
    'zh-Hant': zhHant,
    ja,
};
