/*
 * Checks that hidden or misleading characters become visible marks, while the same characters stay
 * where a script or an emoji needs them. The first table holds deceptions, the second honest
 * texts, and the last test covers carriage returns.
 */
import { expect, it } from 'vitest';
import { markTurningSigns } from './markTurningSigns';

// Marks count code units, not characters: U+E0041 takes two units and gives two marks, and the
// three invisible letters behind the incomplete flag give six. In a row of word breaks between
// Thai letters only the middle one is marked, since the outer two each touch a letter.
it.each([
    ['turned', 'a\u202Eb', 'a\uFFFDb'],
    ['parted', 'a\u001C\u05D0\u0085\u05D0', 'a\uFFFD\u05D0\uFFFD\u05D0'],
    // The original would be drawn as "sort a < b".
    ['mirrored', 'sort a \u200F>\u200F b', 'sort a \uFFFD>\uFFFD b'],
    ['in a comment that ends for JavaScript', '// a\u2028rm()\u2029', '// a\uFFFDrm()\uFFFD'],
    ['between letters', 'a\uFEFFb\uFFF0', 'a\uFFFDb\uFFFD'],
    ['in letters that nothing draws', 'a\u{E0041}b\u{E01F0}', 'a\uFFFD\uFFFDb\uFFFD\uFFFD'],
    ['in selectors', 'a\uFE01\u{E0101}\uFE0F', 'a\uFFFD\uFFFD\uFFFD\uFFFD'],
    ['in selectors after a picture', '\u2764\uFE0F\uFE0F\uFE01', '\u2764\uFE0F\uFFFD\uFFFD'],
    ['in letters that only hold a place', 'a\u115F\u1160b\u3164\uFFA0\u180F', 'a\uFFFD\uFFFDb\uFFFD\uFFFD\uFFFD'],
    ['in joiners', 'a\u200Cb\u200D\u200B', 'a\uFFFDb\uFFFD\uFFFD'],
    ['in signs of shorthand', 'a\u{1BCA0}b', 'a\uFFFD\uFFFDb'],
    ['in several word breaks', '\u0E01\u200B\u200B\u200B\u0E02', '\u0E01\u200B\uFFFD\u200B\u0E02'],
    ['in several forms of a Mongolian letter', '\u182D\u180B\u180C\u1820', '\u182D\u180B\uFFFD\u1820'],
    ['behind a flag', '\u{1F3F4}\u{E0067}\u{E0062}\u{E007F}', `\u{1F3F4}${'\uFFFD'.repeat(6)}`],
    ['in several joiners before an ending', 'a\u200C\u200C\u0647\u0627', 'a\uFFFD\u200C\u0647\u0627'],
])('a text that hides something %s shows marks', (_, text, shown) => {
    expect(markTurningSigns(text)).toBe(shown);
});

it.each([
    '\u2764\uFE0F 1\uFE0F\u20E3 \u{1F469}\u{1F3FD}\u200D\u{1F4BB}',
    '\u845B\u{E0100}',
    '\uFEFFusing System;',
    '\u0645\u06CC\u200C\u062E',
    // Persian, Thai, Lao, Burmese and Khmer
    'commit\u200Cهای «API»\u200Cها',
    'เปิด\u200Bไฟล์\u200BREADME\u200Bก่อน',
    'ເປີດ\u200Bໄຟລ໌',
    'ဖိုင်\u200Bဖွင့်',
    'បើក\u200Bឯកសារ',
    // Mongolian, and the flag of England
    'ᠬᠥᠭ\u180Eᠠ ᠭ\u180Bᠠ',
    '\u{1F3F4}\u{E0067}\u{E0062}\u{E0065}\u{E006E}\u{E0067}\u{E007F}',
    '\u05D0\u200F! \u200E\u05D1',
    '\u1112\u1161\u11AB \uD55C \u314B',
])('an honest text stays as it is: %s', (text) => expect(markTurningSigns(text)).toBe(text));

it('a lone return becomes the line break that it is to a shell', () => {
    // Only a return with more text right behind it changes. One before another return, before a
    // line feed or at the very end stays, so "\r\r\n" comes through whole.
    expect(markTurningSigns('# a\rrm b\r\nc\r\r\nd\r')).toBe('# a\nrm b\r\nc\r\r\nd\r');
});
