import { describe, expect, test } from 'vitest';
import type { LanguageCode } from './languages';
import { tables } from './tables';
import { en } from './tables/en';

type Leaf = string | ((params: object) => string);

function leavesOf(group: object, prefix = ''): [string, Leaf][] {
    return Object.entries(group).flatMap(([name, entry]) =>
        typeof entry === 'object' ? leavesOf(entry, `${prefix}${name}.`) : [[prefix + name, entry] as [string, Leaf]],
    );
}

/** The parameters that a text reads, and those of them that it shows. A plain text has neither. */
function useOfParameters(leaf: Leaf) {
    if (typeof leaf === 'string') return 'plain';
    const read = new Set<string>();
    const get = (_: object, name: string) => {
        read.add(name);
        return `<${name}>`;
    };
    const text = leaf(new Proxy({}, { get }));
    // A status may be put into the language's own words.
    const shown = [...read].filter((name) => name !== 'status' && text.includes(`<${name}>`));
    return { read: [...read].sort(), shown: shown.sort() };
}

const shapeOf = (table: object) => new Map(leavesOf(table).map(([key, leaf]) => [key, useOfParameters(leaf)]));

/**
 * What a translation must keep as it is: commands for a terminal, addresses, and names that another program fills in.
 */
const verbatimIn = (text: string) => [
    ...text.split('`').filter((_, index) => index % 2 === 1),
    ...(text.match(/\{\{\w+\}\}|(?<= )https:\/\/[\w./-]*\w/g) ?? []),
];

const COUNTS = [0, 1, 2, 5, 11, 12, 21, 22, 25, 101, 112];
const others = (...taken: number[]) => COUNTS.filter((count) => !taken.includes(count));
const twoForms = (singular: string, plural: string) => ({ [singular]: [1], [plural]: others(1) });

const minutesAgo: Record<LanguageCode, Record<string, number[]>> = {
    en: twoForms('# minute ago', '# minutes ago'),
    ru: { '# минуту назад': [1, 21, 101], '# минуты назад': [2, 22], '# минут назад': [0, 5, 11, 12, 25, 112] },
    pl: { '# minuta temu': [1], '# minuty temu': [2, 22], '# minut temu': others(1, 2, 22) },
    es: twoForms('hace # minuto', 'hace # minutos'),
    it: twoForms('# minuto fa', '# minuti fa'),
    pt: twoForms('há # minuto', 'há # minutos'),
    ca: twoForms('fa # minut', 'fa # minuts'),
    'zh-Hans': { '# 分钟前': COUNTS },
    'zh-Hant': { '# 分鐘前': COUNTS },
    ja: { '#分前': COUNTS },
};

describe.each(Object.keys(tables) as LanguageCode[])('%s', (language) => {
    const table = tables[language]();
    const leaves = new Map(leavesOf(table));

    // Keys that are composed at run time are typed against the English table, so this test covers them, too.
    test('has the keys of the English table, and each text uses the same parameters', () => {
        expect(shapeOf(table)).toEqual(shapeOf(en));
    });

    test('has no empty text, and no key that a dotted path cannot reach', () => {
        const reach = (key: string) => key.split('.').reduce<unknown>((group, name) => Object(group)[name], table);
        expect([...leaves.keys()].filter((key) => !reach(key))).toEqual([]);
    });

    test('keeps commands, addresses and variables as they are', () => {
        for (const [key, english] of leavesOf(en)) {
            if (typeof english !== 'string') continue;
            // The line about starting the daemon exists in English alone.
            const kept = verbatimIn(english).filter((piece) => piece !== 'ombrix daemon start');
            for (const piece of kept) expect(leaves.get(key), key).toContain(piece);
        }
    });

    test('gives each count its plural form', () => {
        const forms: Record<string, number[]> = {};
        for (const count of COUNTS) {
            const form = table.time.minutesAgo({ count }).replace(String(count), '#');
            forms[form] = [...(forms[form] ?? []), count];
        }
        expect(forms).toEqual(minutesAgo[language]);
    });
});
