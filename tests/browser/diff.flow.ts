/*
 * Checks how diffs are drawn in the gallery: numbers, signs, colours, folding and width. The first
 * four tests share one page and depend on which sample the earlier ones left open; the last opens
 * a page for each layout setting. Colours arrive late from work in the background, so the tests
 * wait for the mark `diff-syntax-ready` before they judge a diff. That mark also appears when a
 * diff has given up waiting and shows plain.
 */
import type { Locator } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { openPhone, TABLET } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();
const address = `${app.url}/gallery?section=Diffs`;
const { page, play, errors, picture, close } = await openPhone(address);
afterAll(close);

/**
 * Computed styles give colours in this form, whatever form the style sheet uses.
 */
const KEYWORD = 'rgb(207, 34, 46)';
const colourOf = (text: Locator) => text.evaluate((element) => getComputedStyle(element).color);
const leftOf = async (text: Locator) => (await text.boundingBox())?.x;
const open = (name: string) => page.getByRole('button', { name }).click();

it('a patch shows every line, with its numbers pinned while the code scrolls to its very end', async () => {
    const patch = page.getByTestId('Patch');
    // In a patch this deleted line begins with `--- `, just as the header of a file does. It must
    // still be read as a line.
    await patch.getByRole('deletion').getByText('-- keep the last month').waitFor();
    await patch.getByRole('button', { name: 'grüße.md' }).waitFor();
    await patch.getByText('Binary file not shown').waitFor();
    expect(await patch.getByRole('insertion').first().innerText()).toMatch(/^ {8}const token/);
    await picture('diffs');

    const widest = patch.getByRole('insertion').filter({ hasText: '令牌' });
    const number = patch.getByText('46 +');
    const [codeBefore, numberBefore] = [await leftOf(widest), await leftOf(number)];
    expect((await number.boundingBox())?.y).toBe((await widest.boundingBox())?.y);
    // The line's box is as wide as its text, wide characters included, so scrolling to the end of
    // the box shows all of it.
    expect(await widest.evaluate((line) => line.scrollWidth <= line.clientWidth)).toBe(true);
    await page.mouse.move(200, (await widest.boundingBox())!.y);
    await page.mouse.wheel(200, 0);
    // The code moves by exactly the 200 pixels of the wheel, while the number keeps its place.
    await expect.poll(() => leftOf(widest)).toBe(codeBefore! - 200);
    expect(await leftOf(number)).toBe(numberBefore);

    await patch.getByRole('button', { name: '⤢ 42 unchanged' }).first().click();
    await page.getByText('Asked for the unchanged lines').waitFor();
    await patch.getByRole('button', { name: 'session token.ts', expanded: true }).click();
    await widest.waitFor({ state: 'detached' });
});

it('a long diff shows coloured, and unfolds without taking away the rows that are being read', async () => {
    const long = page.getByTestId('5,000 lines');
    // On a busy machine the first job of a language may take longer than the second that a diff waits. The cache keeps
    // its result.
    await expect
        .poll(async () => {
            // Each round opens another sample first and then comes back to this one, so a later
            // round can draw with colours that are in the cache by then.
            await open('Minified line');
            await open('5,000 lines');
            await long.getByTestId('diff-syntax-ready').waitFor();
            // An exact match needs an element that holds this word alone, which exists once the
            // code is cut into coloured pieces. In a plain line the word is part of a longer text
            // and the count is 0.
            return long.getByText('export', { exact: true }).count();
        })
        .toBeGreaterThan(0);
    expect(await colourOf(long.getByText('export', { exact: true }).first())).toBe(KEYWORD);
    await long.getByText('⋯ 42 unchanged').first().waitFor();

    // The handle points at this very element. If unfolding drew the row anew, the text would look
    // the same but the old element would no longer be connected.
    const lastShown = await long.getByText('step117').first().elementHandle();
    await long.getByRole('button', { name: 'Show 4500 more lines' }).click();
    await long.getByText('step999').waitFor({ timeout: 60_000 });
    expect(await lastShown?.evaluate((element) => element.isConnected)).toBe(true);
    // The last `export` stands among the lines that were just unfolded, so they must be coloured
    // too.
    expect(await colourOf(long.getByText('export', { exact: true }).last())).toBe(KEYWORD);
    expect(await long.getByRole('button', { name: 'more lines' }).count()).toBe(0);
    await open('Minified line');
});

it('a minified line is cut for drawing, and a long output is not', async () => {
    await open('Minified line');
    const line = await page.getByTestId('Minified line').getByRole('insertion').textContent();
    // 5000 characters of the line are kept, and the sign of omission makes 5001.
    expect([line?.length, line?.at(-1)]).toEqual([5001, '…']);

    await open('Long output');
    const output = page.getByTestId('Long output');
    await output.getByText('case 5000 passed').waitFor();
    expect((await output.innerText()).match(/^✓ case \d+ passed$/gm)).toHaveLength(5000);
    expect(errors).toEqual([]);
});

it('a diff whose colours are late is hidden at first, then shows plain and stays so', async () => {
    await page.reload();
    // The other diffs must have their colours before the answers are delayed, or they would wait
    // as well.
    await page.getByTestId('Unified').getByTestId('diff-syntax-ready').waitFor();
    // The delay of 1500 milliseconds is longer than the second that a diff waits for its colours.
    await play('delayBackgroundAnswers', 1500);
    const long = page.getByTestId('5,000 lines');
    const hidden = long.locator('[data-testid=diff-syntax-pending][aria-hidden=true]').waitFor({ state: 'attached' });
    // The hidden state lasts a short time, so the wait for it begins before the press.
    await Promise.all([hidden, open('5,000 lines')]);
    await long.getByTestId('diff-syntax-ready').waitFor();
    expect(await long.getByText('export', { exact: true }).count()).toBe(0);
});

/** The signs and dots beside the code. One that is broken into two rows comes twice. */
const signsIn = (sample: Locator) =>
    sample.evaluate((view) => {
        const texts = document.createTreeWalker(view, NodeFilter.SHOW_TEXT);
        const range = document.createRange();
        let signs = '';
        while (texts.nextNode()) {
            const text = texts.currentNode as Text;
            // A plus within coloured code is a piece of its line.
            const isPiece = text.parentElement?.tagName === 'SPAN';
            // A text counts if it is nothing but a sign, with or without a hard space before it;
            // the space is left out of the result.
            const sign = (!isPiece && /^\u00a0?([+−]|···)$/.exec(text.data)?.[1]) || '';
            range.selectNode(text);
            // The rectangles of one row share their upper edge, so the different edges tell the
            // number of rows: `···` broken in two gives `······`. A text that is not drawn has no
            // rectangles and adds nothing.
            signs += sign.repeat(new Set(Array.from(range.getClientRects(), ({ top }) => Math.round(top))).size);
        }
        return signs;
    });

it.each([
    ['dark', { theme: 'dark', size: { width: 412, height: 1700 } }],
    ['large letters', { letters: 1.3 }],
    ['tablet', { size: TABLET }],
] as const)('no layout is wider than its card, and each sign stands beside its line: %s', async (name, options) => {
    const other = await openPhone(address, options);
    await other.page.getByTestId('Split').getByTestId('diff-syntax-ready').waitFor();
    for (const layout of ['Wrapped', 'Split']) {
        const body = other.page.getByTestId(layout).getByTestId('diff-syntax-ready');
        // Any excess means that the code sticks out of its card.
        expect(await body.evaluate((element) => element.scrollWidth - element.clientWidth)).toBe(0);
    }
    expect(await signsIn(other.page.getByTestId('Wrapped'))).toBe('−+−−+++');
    expect(await signsIn(other.page.getByTestId('Without numbers'))).toBe('···−++···−+−−');
    await other.picture(`diffs-${name}`);
    expect(other.errors).toEqual([]);
    await other.close();
});
