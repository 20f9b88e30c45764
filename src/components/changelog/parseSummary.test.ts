/*
 * Checks how a summary is split into parts. Two pictures that touch have no empty text between
 * them, and a link without a label stays plain text.
 */
import { expect, it } from 'vitest';
import { parseSummary } from './parseSummary';

const text = (words: string) => ({ kind: 'text', text: words });

it.each([
    [
        'See [the docs](https://a.example).',
        [text('See '), { kind: 'link', label: 'the docs', url: 'https://a.example' }, text('.')],
    ],
    [
        '![](a.webp)![mouse](b.webp)',
        [
            { kind: 'image', path: 'a.webp' },
            { kind: 'image', path: 'b.webp' },
        ],
    ],
    ['No label: [](https://a.example)', [text('No label: [](https://a.example)')]],
])('splits %s', (summary, parts) => {
    expect(parseSummary(summary)).toEqual(parts);
});
