/*
 * Checks the way from the rows of a diff to a job plan, from outcomes back to coloured rows, and
 * the timing of a view that waits for them. The first tests call planSyntax and applySyntax
 * directly on small patches. The later ones run a real SyntaxReveal against a played service,
 * whose jobs take a set time on a faked clock. Time moves there only through pass, so each
 * expected moment can be worked out from the length of the jobs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildDiffFromPatch } from '../document/buildDiff';
import { cachedOutcomes } from './gatherOutcomes';
import { syntaxKey } from './job';
import { applySyntax, planSyntax } from './plan';
import { SyntaxReveal } from './SyntaxReveal';
import { SyntaxViewport } from './SyntaxViewport';
import { inputOf, pass, playService } from './testing/playedService';

// The faked clock also drives Date.now, by which playView measures when a view may show.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Four hunks: a changed pair, one line of 2001 characters, which is one over MAX_SYNTAX_LINE, then
 * two added lines, then one.
 */
const HUNKS = `@@ -1 +1 @@\n-let a\n+let b\n@@ -5 +5 @@\n+${'x'.repeat(2001)}\n@@ -9 +9 @@\n+if\n+do\n@@ -20 +20 @@\n+z\n`;
const fileOf = (path: string, syntax = false) => buildDiffFromPatch(`+++ ${path}\n${HUNKS}`, { syntax }).files[0]!;

test('a plan holds each whole hunk that shows, is within the limits and has no colours yet', () => {
    // The first seven rows end at "if". Its hunk is still planned with "do", while the hunk of "z"
    // has no shown row and is left out.
    const planned = (file = fileOf('a.ts')) =>
        planSyntax(file, file.rows.slice(0, 7)).map(({ input }) => input.lines.map(({ text }) => text));
    expect(planned()).toEqual([
        ['let a', 'let b'],
        ['if', 'do'],
    ]);
    // Without a language there is nothing to plan. Rows that were built with colours are not
    // planned a second time.
    expect(planned(fileOf('a.txt'))).toEqual([]);
    expect(planned(fileOf('a.ts', true))).toEqual([]);
});

test('a whole file comes in several jobs, the changed lines first, without the line that is too long', () => {
    const lines = Array.from({ length: 2500 }, (_, at) => ` line ${at}`);
    lines[1200] = '+new';
    lines[2400] = ` ${'x'.repeat(2001)}`;
    const [file] = buildDiffFromPatch(`+++ a.ts\n@@ -1,2499 +1,2500 @@\n${lines.join('\n')}\n`).files;
    const ends = planSyntax(file!, file!.rows).map(({ input }) => [input.lines[0]?.text, input.lines.at(-1)?.text]);
    expect(ends).toEqual([
        ['line 1000', 'line 1999'],
        ['line 0', 'line 999'],
        ['line 2000', 'line 2399'],
        ['line 2401', 'line 2499'],
    ]);
});

test('colours keep the changed words, and copy only the rows that they change', () => {
    const file = fileOf('a.ts');
    const plan = planSyntax(file, file.rows);
    // The runs of the first line are all plain, so its row is not copied, even when the outcome is
    // "highlighted".
    const runs = [[{ k: 'plain', n: 5 } as const], [{ k: 'keyword', n: 3 } as const, { k: 'plain', n: 2 } as const]];
    const colour = (status: 'highlighted' | 'limited') =>
        applySyntax(file.rows, plan, new Map([[plan[0]!.key, { status, result: { status, runs, computeMs: 0 } }]]));
    // The same list must come back, not an equal one, so that a caller can tell by identity that
    // nothing changed.
    expect(colour('limited')).toBe(file.rows);
    expect(colour('highlighted').filter((row) => !file.rows.includes(row))).toMatchObject([
        {
            key: '0:1',
            spans: [
                { t: 'let', k: 'keyword', e: 0 },
                { t: ' ', e: 0 },
                { t: 'b', k: 'plain', e: 1 },
            ],
        },
    ]);
});

/** A view whose plan is a job for each letter. It notes when it may show, and with how many coloured jobs. */
function playView(jobMs: number) {
    // Both the cache and the jobs belong to this one service, so a later call of show can find
    // what an earlier plan has finished.
    const { service, ran } = playService(jobMs);
    const reveal = new SyntaxReveal();
    const start = Date.now();
    const settled: [after: number, coloured: number][] = [];
    let cancel = () => {};
    const show = (letters: string) => {
        // The request for the old plan ends before the new one starts, as in a view whose rows
        // change.
        cancel();
        const plan = [...letters].map(inputOf).map((input) => ({ key: syntaxKey(input), input }));
        cancel = reveal.request(plan, cachedOutcomes(plan, service), service, (outcomes) => {
            const coloured = [...outcomes.values()].filter(({ result }) => result);
            // Rounded to a tenth of a second, so that a few milliseconds of the clock do not
            // matter.
            settled.push([Math.round((Date.now() - start) / 100) * 100, coloured.length]);
        });
    };
    return { service, ran, reveal, settled, show };
}

// The jobs run one after the other. At 300 ms both are done at 600, before the limit of 1000. At
// 700 ms the second would end at 1400, so the view shows at 1000 with one. At 1500 ms it shows
// with none.
test.each([
    [300, [600, 2]],
    [700, [1000, 1]],
    [1500, [1000, 0]],
])('with two jobs of %i ms a view shows at %j', async (jobMs, expected) => {
    const { show, settled } = playView(jobMs);
    show('ab');
    await pass(5000);
    expect(settled).toEqual([expected]);
});

test('a view waits a second in all, however often its plan changes', async () => {
    const { show, settled } = playView(400);
    // The plans come at 0, 300 and 600 ms, and the wait still counts from the first. By 1000 ms
    // "a" has ended at 400 and "c" at 800, while "d" is still running, which makes two.
    for (const plan of ['ab', 'ac', 'acd']) {
        show(plan);
        await pass(300);
    }
    await pass(5000);
    expect(settled).toEqual([[1000, 2]]);
});

test('a view that has shown takes no late colours, but fills the cache', async () => {
    const { show, settled, reveal, service } = playView(10);
    // Set before the request, as for a view that is already on the screen without colours.
    reveal.isRevealed = true;
    show('a');
    await pass(5000);
    expect([settled, service.peek(syntaxKey(inputOf('a')))?.status]).toEqual([[], 'highlighted']);
});

test('a view that scrolls onto the screen goes first', async () => {
    const { show, reveal, service, ran } = playView(10);
    const viewport = new SyntaxViewport();
    const follow = vi.fn(() => reveal.setPriority(viewport.priority('row')));
    viewport.subscribe('row', follow);
    follow();
    // "x" starts at once and "y" waits behind it. After 5 of its 10 ms "x" is still running, so
    // "a" can overtake "y" but not "x".
    for (const text of 'xy') service.request(inputOf(text));
    show('a');
    await pass(5);
    // Of these three updates only the second changes whether the row is on the screen. With the
    // direct call above, that makes two calls of follow.
    viewport.update({ viewableItems: [{ key: 'row', isViewable: false }] });
    viewport.update({ viewableItems: [{ key: 'row', isViewable: true }] });
    viewport.update({ viewableItems: ['other', 'row'].map((key) => ({ key, isViewable: true })) });
    await pass(100);
    expect([ran.join(''), follow.mock.calls.length]).toEqual(['xay', 2]);
});
