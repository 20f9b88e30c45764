/*
 * Checks the Markdown reader on three levels: the spans of one line, the blocks of a text, and a
 * text that is parsed again while it grows. Spans and blocks are first turned into short strings
 * by two helpers, of which the one for blocks calls the one for spans, so a case is a pair of
 * input and expected string. The tests of growing texts hand the result of one call to the next
 * and look at object identity and offsets instead. A seeded random test at the end ties the levels
 * together: parsing in pieces must give what parsing at once gives.
 */
import { describe, expect, test } from 'vitest';
import { seededRandom } from '@/utils/seededRandom';
import type { MarkdownBlock, MarkdownSpan } from './markdownTypes';
import { parseMarkdownBlock } from './parseMarkdownBlock';
import { parseMarkdownSpans } from './parseMarkdownSpans';
import { type MarkdownParseResult, parseMarkdownStream } from './parseMarkdownStream';
import { isHttpMarkdownLink } from './webLinks';

/** "plain|bold:strong|code:x|label->url", so that a row of spans fits into a table of cases. */
function written(spans: MarkdownSpan[]): string {
    // Styles come in the order of nesting, the outermost first and code last, so bold around code
    // reads "bold:code:c". The notation does not escape anything: a bar or an arrow may also be
    // part of a span's own text, as in the cases with "[c; d|e]".
    return spans
        .map(
            ({ styles, text, url }) =>
                `${styles.map((style) => `${style}:`).join('')}${text}${url === null ? '' : `->${url}`}`,
        )
        .join('|');
}

// Where both strings of a case are equal, no marker took effect. "***both***" shows how three
// stars are split: the marker is cut to two, the search for its end finds the run at 7 and answers
// 8, so the bold text is "*both*", in which the remaining stars make the italic text.
test.each([
    ['a **b** c', 'a |bold:b| c'],
    ['a *b* c', 'a |italic:b| c'],
    ['*é* *日本*語 *𠀀* *1st*', 'italic:é| |italic:日本|語 |italic:𠀀| |italic:1st'],
    ['int *p; f(*args, **kwargs), 2*3*4, **/*.ts \\*a\\*', 'int *p; f(*args, **kwargs), 2*3*4, **/*.ts \\*a\\*'],
    ['rm -rf build/* src/*x *.log', 'rm -rf build/* src/*x *.log'],
    ['2 * 3 and 2*3, *so*', '2 * 3 and 2*3, |italic:so'],
    ['a **B c', 'a |bold:B c'],
    ['*args and **kwargs go to f, **_opts', '*args and **kwargs go to f, **_opts'],
    ['**重点 **，**a** b', 'bold:重点 |，|bold:a| b'],
    ['src/** **/a.ts **/*.md lib/**/b.ts', 'src/** **/a.ts **/*.md lib/**/b.ts'],
    ['**/a.ts', '**/a.ts'],
    ['**/help** **a**/**b**', 'bold:/help| |bold:a|/|bold:b'],
    ['a `b', 'a |code:b'],
    ['**', ''],
    ['``', 'code:'],
    ['`` `a` `` ```b```', 'code:`a`| |code:b'],
    ['2**8, x**2 + y**2, *(a)*, **.ts, b', '2**8, x**2 + y**2, |italic:(a)|, **.ts, b'],
    ['`**x** http://a.b`', 'code:**x** http://a.b'],
    ['**a `**` c** ***b***', 'bold:a |bold:code:**|bold: c| |bold:italic:b'],
    ['*a **b** c*, **`d', 'italic:a |italic:bold:b|italic: c|, |bold:code:d'],
    [
        'Password: ****, sk-****1234, {"token":"***"}, it is ***.',
        'Password: ****, sk-****1234, {"token":"***"}, it is ***.',
    ],
    ['make: *** Error 2, *** [all] Error 2', 'make: *** Error 2, *** [all] Error 2'],
    ['sk-***ab and sk-***cd, key: ***E4f', 'sk-***ab and sk-***cd, key: ***E4f'],
    ['密码是***请改', '密码是***请改'],
    ['a ***Bo', 'a |bold:*Bo'],
    ['2 ** 10 is 1024, and 3 ** 2 is 9', '2 ** 10 is 1024, and 3 ** 2 is 9'],
    ['sk-12** and sk-34**, 张**，李**。', 'sk-12** and sk-34**, 张**，李**。'],
    [
        'price*qty*(1 + tax), f(a)*b*(c), w[i]*x*(y), π*r²*h*(2)',
        'price*qty*(1 + tax), f(a)*b*(c), w[i]*x*(y), π*r²*h*(2)',
    ],
    ['***both*** ***⚠️ so***, **a****b**', 'bold:italic:both| |bold:italic:⚠️ so|, |bold:a|bold:b'],
    ['**Note: ** text, 这是*重点*内容', 'bold:Note: | text, 这是|italic:重点|内容'],
    ['在API*必须*认证，`a`*必须*有', '在API|italic:必须|认证，|code:a|italic:必须|有'],
    ['_a_ ~~b~~ \\*', '_a_ ~~b~~ \\*'],
    ['[a](b.md)', 'a->b.md'],
    ['[**a**](http://b) **[`c`](d "e")**', 'bold:a->http://b| |bold:code:c->d'],
    ['x [a] [`b`] y', 'x [a] [|code:b|] y'],
    ['[a](', '[a]('],
    ['[a]()', '[a]()'],
    ['([a](http://b/c_(d)) e)', '(|a->http://b/c_(d)| e)'],
    ['[] [a', '[] [a'],
    ['[app/[id]/a.ts](src/app/[id]/a.ts) [[1]](http://b)', 'app/[id]/a.ts->src/app/[id]/a.ts| |[1]->http://b'],
    ['fns[keys[0]](arg) on[all[0]](a.b) [[a]](b)', 'fns[keys[0]](arg) on[all[0]](a.b) [[a]](b)'],
    ['[a [b](http://c) [`]`](d "e")', '[a |b->http://c| |code:]->d'],
    ['[![a](http://b/c.png)](http://d "e (f)")', '!->http://d|a->http://d'],
    ['[a](<http://b/(c>)', 'a->http://b/(c'],
    ['![a](http://b/c.png) d', '!|a->http://b/c.png| d'],
    ['see http://a.b/c). ok', 'see |http://a.b/c->http://a.b/c|).| ok'],
    ['(http://a/b_(c)_(d)), "http://a"', '(|http://a/b_(c)_(d)->http://a/b_(c)_(d)|),| "|http://a->http://a|"'],
    ['见 http://a/b。然后（http://a）', '见 |http://a/b->http://a/b|。然后（|http://a->http://a|）'],
    [
        '„http://a“ “http://a/b.” «http://a»',
        '„|http://a->http://a|“ “|http://a/b->http://a/b|.|” «|http://a->http://a|»',
    ],
    ['http://a/b… http://a—b ‘http://a’', 'http://a/b->http://a/b|… |http://a->http://a|—b ‘|http://a->http://a|’'],
    ['{"a":"http://a/b","c":1}', '{"a":"|http://a/b->http://a/b|","c":1}'],
    ['在http://a:80查看, http://a:80/b에서', '在|http://a:80->http://a:80|查看, |http://a:80/b->http://a:80/b|에서'],
    ['http://a/路径 http://[::1]:80/b', 'http://a/路径->http://a/路径| |http://[::1]:80/b->http://[::1]:80/b'],
    ['❌ **❌\uFE0F** `❌`', '❌\uFE0F |bold:❌\uFE0F| |code:❌'],
    ['**http://a.b**', 'bold:http://a.b->http://a.b'],
    ['http://a/b*c', 'http://a/b*c->http://a/b*c'],
    ['<http://a.b>', '<|http://a.b->http://a.b|>'],
    ['[http://a.b]', '[|http://a.b->http://a.b|]'],
    ['HTTP://a.b http://', 'HTTP://a.b http://'],
])('spans of %s', (line, expected) => {
    expect(written(parseMarkdownSpans(line, false))).toBe(expected);
});

// The label gives way to a piece of the address when it is the file's name: "index.ts" with
// "/home/ada/shop/checkout/index.ts:12" reads "checkout/index.ts:12". A label in other words, such
// as "the guide", stays, and so does one whose address is on the web.
test.each([
    ['index.ts', '/home/ada/shop/checkout/index.ts:12', 'checkout/index.ts:12'],
    ['index.ts:12', '/home/ada/shop/checkout/index.ts', 'checkout/index.ts:12'],
    ['index.ts:12', 'src/index.ts#L12', 'src/index.ts:12'],
    ['index.ts', 'src/index.ts#L12-L20', 'src/index.ts:12-20'],
    ['index.ts', 'C:\\shop\\checkout\\index.ts:12:5', 'checkout\\index.ts:12:5'],
    ['my file.ts', '</home/ada/my shop/my file.ts:3>', 'my shop/my file.ts:3'],
    ['my file.ts', '/home/ada/my%20shop/my%20file.ts', 'my shop/my file.ts'],
    ['index.ts', 'index.ts:12', 'index.ts:12'],
    ['index.ts', '../index.ts', 'index.ts'],
    ['README.md', 'docs/README.md#setup', 'docs/README.md'],
    ['the guide', 'docs/guide.md:3', 'the guide'],
    ['config', 'docs/config', 'config'],
    ['Dockerfile', 'api/Dockerfile', 'api/Dockerfile'],
    ['a.ts', 'http://b/c/a.ts', 'a.ts'],
])('a link [%s](%s) reads %s', (label, address, expected) => {
    // The same link is written twice, with a bare label and with one in backticks. Both labels are
    // a single span, which is the condition for comparing them with the address, so both must read
    // alike. The blank between the links is a span of its own.
    const spans = parseMarkdownSpans(`[${label}](${address}) [\`${label}\`](${address})`, false);
    expect(spans.map(({ text }) => text)).toEqual([expected, ' ', expected]);
});

/**
 * One run of stars is a single match of the marker pattern, and with more than three stars it
 * opens nothing.
 */
const STARS = '*'.repeat(300_000);
/**
 * No address is ever closed here. A search that began anew at each of the 50,000 opening brackets
 * would go over the rest of the line as many times.
 */
const BRACKETS = `${'['.repeat(50_000)}a${'](b'.repeat(50_000)}`;
/**
 * Blanks within an address, where a pattern that backtracks would try each way of dividing them.
 */
const BLANKS = ' '.repeat(200_000);
// The first string only names the case in the title. The number after the test function is its
// time limit in milliseconds, which makes this a test of running time as well as of the result.
test.each([
    ['stars', STARS, STARS],
    ['brackets', BRACKETS, BRACKETS],
    ['blanks', `[a](b${BLANKS}c)`, `a->b${BLANKS}c`],
])(
    'a line of very many %s is read at once',
    (_, line, expected) => {
        // Compares inside the expectation, so that a failure reports a boolean and not a
        // difference between strings of hundreds of thousands of characters.
        expect(written(parseMarkdownSpans(line, false)) === expected).toBe(true);
    },
    5_000,
);

test('a heading drops bold and italic but keeps links and code', () => {
    expect(written(parseMarkdownSpans('**a** *b* `c` [d](e)', true))).toBe('a| |b| |code:c| |d->e');
});

test.each([
    ['http://a', true],
    [' HTTPS://a ', true],
    ['ftp://a', false],
    ['javascript:alert(1)//http://', false],
    ['docs/a.md', false],
])('%s is a web link: %s', (url, expected) => {
    expect(isHttpMarkdownLink(url)).toBe(expected);
});

/**
 * There is no default case: with strict null checks a new type of block fails to compile here
 * until it gets its own notation.
 */
function outline(block: MarkdownBlock): string {
    switch (block.type) {
        case 'text':
            return written(block.content);
        case 'header':
            return `h${block.level} ${written(block.content)}`;
        case 'horizontal-rule':
            return 'rule';
        case 'list':
            return `list ${block.items.map(({ depth, spans }) => `${depth}:${written(spans)}`).join(', ')}`;
        case 'numbered-list':
            // The number is the one written in the text, not a count, so "3. a" followed by "3.
            // b" gives 3 twice.
            return `numbers ${block.items.map(({ number, depth, spans }) => `${number}@${depth}:${written(spans)}`).join(', ')}`;
        case 'code-block':
            // A block without a language shows as "code null".
            return `code ${block.language}: ${block.content.replaceAll('\n', '⏎')}`;
        case 'options':
            // Options are raw strings, so their stars stay, and an empty option shows as nothing
            // behind a comma: "**A**,".
            return `options ${block.items.join(',')}`;
        case 'table':
            return [block.headers, ...block.rows].map((row) => `[${row.map(written).join('; ')}]`).join('');
        case 'image':
            return `image ${block.alt}->${block.url}`;
    }
}

// In the case with "1@0:a" and "b⏎  c⏎⏎\td" the fence is indented by three blanks, and so is the
// first line of code. Each line then loses as many of these three as it has: five blanks become
// two, and a blank before a tab goes while the tab stays. Where the first line has one blank only,
// as in " b:", the others lose just one too.
test.each<[string, string[]]>([
    ['', []],
    ['\n  \n', []],
    ['one\n two \n\nthree', ['one', 'two', 'three']],
    ['# a\n###### **b** `c`\n# ', ['h1 a', 'h6 b| |code:c', 'h1 ']],
    ['####### a\n#a\n # b', ['####### a', '#a', '# b']],
    ['```py\n  x = "```"\n\n ``` \ny', ['code py:   x = "```"⏎', 'y']],
    ['````md\n```\nx\n```\n````\ny', ['code md: ```⏎x⏎```', 'y']],
    ['```\nx\n``` no\n`````\ny', ['code null: x⏎``` no', 'y']],
    ['```x```\ny', ['code:x', 'y']],
    ['  ```\nx', ['code null: x']],
    ['1. a\n   ```\n   b\n     c\n\n \td\n   ```\ne', ['numbers 1@0:a', 'code null: b⏎  c⏎⏎\td', 'e']],
    ['1. a\n   ```\n\nb:\n  c:\n     d\n   ```', ['numbers 1@0:a', 'code null: ⏎b:⏎  c:⏎     d']],
    ['   ```\n b:\n   c\n   ```\n   ```\n\tb\n   c\n   ```', ['code null: b:⏎  c', 'code null: \tb⏎   c']],
    ['\t```\n\ta:\n\t\tb\n\t```', ['code null: a:⏎\tb']],
    ['- a\n- ```sh\n  b\n  ```\n1. ```\n   c\n   ```', ['list 0:a', 'code sh: b', 'code null: c']],
    ['---\n ***\n----\n- - -', ['rule', 'rule', '----', 'list 0:- -']],
    ['<options>\n<option>**A**</option>\n x <option></option>\n<option>open\n</options>\ny', ['options **A**,', 'y']],
    ['<options>\nnothing\n</options>\ny', ['y']],
    ['<options><option>A</option></options>\nx\n</options>\ny', ['y']],
    ['![](a b)\n![c]( d )\n![e](f) g\n![h](i_(j))', ['image ->a b', 'image c->d', '!|e->f| g', 'image h->i_(j)']],
    ['- a\n  - b\n    + c\n\t* d', ['list 0:a, 1:b, 2:c, 1:d']],
    [' - a\n- b', ['list 0:a, 0:b']],
    ['3. a\n3.  b\n   - c\n\n4. d\n5.', ['numbers 3@0:a, 3@0:b', 'list 1:c', 'numbers 4@0:d', '5.']],
    ['| a | b |\n|:-:|==-|\n| 1 | **2** |\n\n| 3 || 4 |\nend', ['[a; b][1; bold:2][3; | 4]', 'end']],
    ['a | b\n-|-\n`x \\| y` | z \\|', ['[a; b][code:x | y; z |]']],
    ['a | b\n-|-', ['[a; b]']],
    ['a | b\n- | -\nc|d|e\n|\nf', ['[a; b][c; d|e]', 'f']],
    [
        '|a|b|\n|-|-|\n| `c | d` | e |\n\nrun `f | g`\n- h | i',
        ['[a; b][code:c | d; e]', 'run |code:f | g', 'list 0:h | i'],
    ],
    ['|a|b|\n|-|-|\n- | c\n1. `d | e`\n- `f | g`', ['[a; b][-; c]', 'numbers 1@0:code:d | e', 'list 0:code:f | g']],
    ['|a|b|\n|-|-|\n\n|c|d|\n\n|e|\n|-|\n|f|', ['[a; b][c; d]', '[e][f]']],
    ['a | b\nc | d', ['a | b', 'c | d']],
    ['a | b\nc\n-|-', ['a | b', 'c', '-|-']],
])('blocks of %j', (text, expected) => {
    // Without a callback for the boundaries the offsets of the lines are not worked out. They are
    // covered by the tests below.
    expect(parseMarkdownBlock(text).map(outline)).toEqual(expected);
});

describe('a text that grows', () => {
    test('final blocks are taken over and only the rest is parsed', () => {
        // The line break leaves an empty last line, so the paragraph is no longer on the line that
        // may grow and counts as final.
        const first = parseMarkdownStream('one\n');
        const second = parseMarkdownStream('one\ntwo', first);
        expect(second.blocks[0]).toBe(first.blocks[0]);
        // The second parse starts at offset 4, behind the line break, and reads the 3 characters
        // of "two". Its block lies at 0 to 3 in that rest, hence 4 to 7 in the whole.
        expect(second).toMatchObject({
            blockStarts: [0, 4],
            blockEnds: [4, 7],
            blockTerminated: [true, false],
            parsedCharacters: 3,
            reusedBlocks: 1,
            fullParse: false,
        });
        // An unchanged text returns the same arrays at once. The count of reused blocks is 0 here
        // although nothing was parsed.
        const again = parseMarkdownStream('one\ntwo', second);
        expect(again.blocks).toBe(second.blocks);
        expect(again).toMatchObject({ parsedCharacters: 0, reusedBlocks: 0, fullParse: false });
        // The new text does not begin with the previous one, so nothing can be kept.
        expect(parseMarkdownStream('two', again)).toMatchObject({
            parsedCharacters: 3,
            reusedBlocks: 0,
            fullParse: true,
        });
    });

    // The bar in the first line could still make it the head of a table, so no block is final and
    // all is parsed again. The first block has the same type, start 0 and end 12 as before and
    // gets its old object back. The second one now ends at 16 instead of 14 and stays new.
    test('a block behind one that is still open keeps its identity', () => {
        const first = parseMarkdownStream('run `a | b`\nmo');
        const second = parseMarkdownStream('run `a | b`\nmore', first);
        expect(second.fullParse).toBe(true);
        expect(second.blocks.map((block, index) => block === first.blocks[index])).toEqual([true, false]);
    });

    // A single line settles itself, fences and options are settled by their closing line, and
    // lists and tables by the line behind them. In "- a\nend" that is "end", which could still
    // grow until its line break arrives.
    test.each([
        ['# a', '\n'],
        ['---', '\n'],
        ['![a](b)', '\n'],
        ['text', '\n'],
        ['```\nx\n```', '\n'],
        ['<options>\n<option>a</option>\n</options>', '\n'],
        ['- a\nend', '\n'],
        ['1. a\n', '\n'],
        ['a|b\n-|-\nend', '\n'],
    ])('%j is final once the line that settles it is complete', (text, end) => {
        expect(parseMarkdownStream(text).blockTerminated[0]).toBe(false);
        expect(parseMarkdownStream(text + end).blockTerminated[0]).toBe(true);
    });

    // Blank lines do not settle a line with a bar, since "-" may yet grow into "-|-". In the third
    // case "|b|" is either a further row of the first table or the head of a second one, so the
    // first table stays open until the line below is complete.
    test.each([
        ['a | b\n\n-', [false, false]],
        ['a | b\n\nc\n', [true, true]],
        ['|a|\n|-|\n\n|b|\n|-', [false, false]],
        ['|a|\n|-|\n\n|b|\n|-|\n', [true, false]],
    ])('in %j a line that may still become the head of a table is not final', (text, expected) => {
        expect(parseMarkdownStream(text).blockTerminated).toEqual(expected);
    });

    // Many pieces are fragments that get a meaning only from their neighbours: "2" and ". " make a
    // numbered item, and "```" may open or close code. The line break is listed twice and so is
    // drawn twice as often. The emoji takes two UTF-16 units, so a cut can fall inside it.
    const PIECES = [
        '# Title\n',
        '#',
        'a word ',
        '**bold',
        '** ',
        '*',
        '`code`',
        '\n',
        '\n',
        '\n\n',
        '- item\n',
        '  - deeper\n',
        '1. first\n',
        '2',
        '. ',
        'a | b\n',
        '| a | b |\n|---|---|\n',
        '| 1 | 2 |\n',
        '- ```\n',
        '`a | b`',
        '|',
        '-',
        '---\n',
        '```ts\n',
        'const a = 1;\n',
        '```',
        '```\n',
        '````\n',
        '\\',
        '<options>\n',
        '<option>Yes</option>\n',
        '</options>\n',
        '![alt](http://a/b.png)\n',
        '[label](http://a)',
        'http://a.b).',
        ' ',
        '\t',
        '\r\n',
        'é😀',
    ];
    test('it gives the blocks of the whole, wherever it was cut', () => {
        // The seed settles both the text and the cuts, so the one named in a failure is enough to
        // repeat it.
        for (let seed = 1; seed <= 2000; seed++) {
            const next = seededRandom(seed);
            const random = (below: number) => Math.floor(next() * below);
            const text = Array.from({ length: 1 + random(25) }, () => PIECES[random(PIECES.length)]).join('');
            const whole = parseMarkdownStream(text);
            let result: MarkdownParseResult | undefined;
            // The first cut comes after 0 to 3 characters and the following ones 1 to 12 further
            // on. Each result is built on the one before, so a wrong boundary would be carried
            // along. A very short text may get no cut at all.
            for (let end = random(4); end < text.length; end += 1 + random(12)) {
                result = parseMarkdownStream(text.slice(0, end), result);
            }
            // The loop stops short of the full length, so this call is the one that completes the
            // text.
            result = parseMarkdownStream(text, result);
            const { blocks, blockStarts, blockEnds, blockTerminated } = whole;
            // The counts of parsed characters and reused blocks depend on the cuts and are left
            // out of the comparison.
            expect(result, `seed ${seed}: ${JSON.stringify(text)}`).toMatchObject({
                blocks,
                blockStarts,
                blockEnds,
                blockTerminated,
            });
        }
    });
});
