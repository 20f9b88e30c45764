/*
 * Measures how costly it is to parse and colour an answer that grows while it streams in. The
 * parser figures share one made-up answer and one driver, which hands ever longer beginnings of it
 * to the parser together with the previous result. From those results they read characters parsed,
 * blocks replaced or time. The colouring figure stands apart and calls codePieces directly.
 */
import { type MarkdownParseResult, parseMarkdownStream } from '@/components/markdown/parseMarkdownStream';
import { codePieces } from '@/diff/syntax/codePieces';
import type { Measurement } from './measure';

const STEPS = 500;
const PARAGRAPH =
    'The **session** keeps its `state` in one place, see [the notes](https://example.com/notes), and every screen reads it from there.\n\n';
const OTHERS = [
    '## What changed\n\n',
    '```ts\nconst state = read();\nif (!state) return;\nwrite(state);\n```\n\n',
    '- the first thing\n- the **second** thing\n  - with a detail\n\n',
    '| File | Lines |\n|---|---|\n| a.ts | 12 |\n| b.ts | 34 |\n\n',
];
/**
 * Index 0, 3, 6 and 9 take the heading, the code, the list and the table in turn, and 12 starts
 * over. The other two of three pieces are paragraphs.
 */
const answer = Array.from({ length: 560 }, (_, index) => (index % 3 ? PARAGRAPH : OTHERS[(index / 3) % 4])).join('');

/** Streams the answer in equal steps and hands each result to `onStep`. */
function stream(onStep: (result: MarkdownParseResult, previous: MarkdownParseResult | undefined) => void): void {
    let previous: MarkdownParseResult | undefined;
    for (let step = 1; step <= STEPS; step++) {
        // Rounding up never overshoots: step 500 ends exactly at the length of the answer. A step
        // may end in the middle of a word or a marker.
        const result = parseMarkdownStream(answer.slice(0, Math.ceil((answer.length * step) / STEPS)), previous);
        onStep(result, previous);
        previous = result;
    }
}

export const measurements: Measurement[] = [
    {
        name: '20 KB of code that is hard to colour, streamed: slowest step',
        limit: 50,
        unit: 'ms',
        measure: () => {
            const code = `${'a.'.repeat(990)}\n`.repeat(10);
            // Keeps the cost of a first call for this language out of the timed steps.
            codePieces('class A {}', 'csharp');
            let slowest = 0;
            // The code has 10 lines of 1,981 characters, so 99 steps run, the last up to 19,800.
            // Each colours the text from its start again.
            for (let end = 200; end <= code.length; end += 200) {
                const start = performance.now();
                codePieces(code.slice(0, end), 'csharp');
                slowest = Math.max(slowest, performance.now() - start);
            }
            return slowest;
        },
    },
    {
        name: `${Math.round(answer.length / 1000)} KB streamed in ${STEPS} steps: parsed characters`,
        limit: 3,
        unit: '× its length',
        measure: () => {
            let parsed = 0;
            stream((result) => {
                parsed += result.parsedCharacters;
            });
            // Parsing the whole text anew at each step would give about 250, the sum of 1/500 to
            // 500/500.
            return parsed / answer.length;
        },
    },
    {
        // Two blocks, because the head of a table and its separator line begin as two paragraphs.
        name: 'most blocks that one step draws again',
        limit: 2,
        unit: 'blocks',
        measure: () => {
            let most = 0;
            stream((result, previous) => {
                // Blocks are compared by identity, so an equal copy counts as changed. Blocks
                // added at the end do not count, because the filter walks the previous ones.
                const changed = previous?.blocks.filter((block, index) => block !== result.blocks[index]) ?? [];
                most = Math.max(most, changed.length);
            });
            return most;
        },
    },
    {
        name: 'slowest tenth of the steps, each',
        limit: 1,
        unit: 'ms',
        measure: () => {
            const times: number[] = [];
            // An untimed pass first, to warm up the parser.
            stream(() => {});
            let start = performance.now();
            stream(() => {
                const now = performance.now();
                times.push(now - start);
                start = now;
            });
            times.sort((a, b) => a - b);
            // Index 450 of 500 sorted times: 50 steps took at least this long.
            return times[Math.floor(STEPS * 0.9)] ?? 0;
        },
    },
];
