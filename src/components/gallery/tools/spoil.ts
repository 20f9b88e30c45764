import { isFields } from '@/utils/values/fields';

const ODD_VALUES: unknown[] = [
    null,
    undefined,
    0,
    -1.5,
    true,
    '',
    ' ',
    '\uD83D',
    [],
    [null],
    [[7]],
    {},
    { length: 3 },
    { toString: null },
];

/** A copy in which some members are missing, of another type or huge: what an agent may send. */
export function spoil(value: unknown, random: () => number): unknown {
    const chance = random();
    if (chance < 0.16) return ODD_VALUES[Math.floor(random() * ODD_VALUES.length)];
    if (typeof value === 'string') return chance < 0.2 ? value.padEnd(30_000, `\n${value}`) : value;
    if (Array.isArray(value)) return value.map((member) => spoil(member, random));
    if (!isFields(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, spoil(member, random)]));
}
