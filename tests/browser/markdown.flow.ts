/*
 * Opens the gallery's markdown section in a browser and checks what an answer looks like, what can
 * be copied from it and what it fetches. The tests share the served app, but each opens and closes
 * a phone of its own, so they don't depend on one another. The long middle test types one markdown
 * text after another into the same page and measures the drawn result, and its list of fetched
 * addresses grows across those steps.
 */
import { expect, it } from 'vitest';
import { openPhone, PHONE, TABLET } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();

/** Notes by how many texts at most the view has grown at once. Runs in the page. */
function watchGrowth(view: Element): void {
    let before = view.querySelectorAll('[dir=auto]').length;
    let most = 0;
    // The observer is called once for a batch of changes, and `before` moves along with it.
    // Growing from 0 to 150 and then to 300 texts therefore gives 150, not 300. A shrinking view
    // gives a negative difference, which leaves `most` as it is. Writing the attribute does not
    // wake the observer again, since it watches child nodes and not attributes.
    new MutationObserver(() => {
        const now = view.querySelectorAll('[dir=auto]').length;
        most = Math.max(most, now - before);
        before = now;
        view.setAttribute('data-growth', String(most));
    }).observe(view, { subtree: true, childList: true });
}

it('an answer can be followed, answered and copied from', async () => {
    const { page, context, errors, close } = await openPhone(`${app.url}/gallery?section=Markdown`, { size: TABLET });
    await context.grantPermissions(['clipboard-read', 'clipboard-write']);

    const links = page.getByRole('link');
    await links.first().waitFor();
    expect(await links.allTextContents()).toEqual(['https://example.com/notes', 'the guide', 'guide']);
    expect(await links.nth(1).getAttribute('href')).toBe('https://example.com/guide');

    await page.getByRole('button', { name: 'Only the **new** ones' }).click();
    await page.getByText('Chosen: Only the **new** ones').waitFor();

    await page.getByRole('button', { name: 'Copy' }).first().tap();
    await page.getByText('Code copied').waitFor();
    // The s flag lets the dot cross line breaks. Without the m flag, $ stands for the very end, so
    // the copied code must end with its brace and no line break after it.
    expect(await page.evaluate('navigator.clipboard.readText()')).toMatch(/^\/\/ One refresh at a time.*\n}$/s);
    await page.getByRole('button', { name: 'OK' }).tap();

    // What is marked from the first line to the last holds the table.
    await page.evaluate(() => {
        // The search takes an element whose text equals the words exactly. Offsets in an element
        // count its children, so 0 is before the first child and 1 is after it, which puts both
        // lines wholly inside the selection.
        const find = (text: string) => document.evaluate(`//*[text()="${text}"]`, document).iterateNext()!;
        getSelection()!.setBaseAndExtent(find('What changed'), 0, find('Shall I run the tests?'), 1);
    });
    await page.keyboard.press('Control+C');
    const copied = await page.evaluate<string>('navigator.clipboard.readText()');
    expect(copied).toMatch(/\nFile\tLines\tWhat it does\r?\nsession\.ts\t42\tHolds the queue/);

    expect(errors).toEqual([]);
    await close();
});

it('an answer fetches nothing unasked, and neither breaks nor floods the screen', async () => {
    const { page, errors, picture, close } = await openPhone(`${app.url}/gallery?section=Markdown`);
    const fetched: string[] = [];
    // Requests to these hosts are noted and answered here with an empty picture, so the test needs
    // no network and can tell exactly what was asked for.
    await page.route('https://*.example/**', (route) => {
        fetched.push(route.request().url());
        return route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg"/>' });
    });
    const answer = page.getByTestId('typed');
    // `fill` replaces the whole text, and the wait then needs words that match a single element of
    // the answer. Words near the end of the markdown show that the part before them has been drawn
    // too.
    const show = async (markdown: string, text: string) => {
        await page.getByRole('textbox').fill(markdown);
        await answer.getByText(text).waitFor();
    };

    await show('![odd](thumbhash:/%%%)\n![huge](blurhash:/00TI:j/9000/9000)', 'huge');
    expect(await answer.locator('img').count()).toBe(0);

    await show('![chart](https://one.example/a?key=secret)', 'one.example');
    await picture('markdown-picture');
    expect(fetched).toEqual([]);
    await answer.getByRole('button', { name: 'Load image' }).tap();
    await expect.poll(() => fetched).toEqual(['https://one.example/a?key=secret']);
    // The permission was for that address alone.
    await show('![chart](https://two.example/a)', 'two.example');
    expect(fetched).toHaveLength(1);

    // With 200 headings and 200 rows, filling up each short row would take 40,000 cells. The limit
    // of 2,000 elements rules that out.
    await show(`${'a|'.repeat(200)}\n-|-\n${'b|\n'.repeat(200)}end`, 'end');
    expect(await answer.locator('*').count()).toBeLessThan(2_000);

    // Words in tables stay whole and within their columns, unless no column could hold them.
    await show(`|Command|Required|\n|-|-|\n|a3f9c21e7b04d5568812|\`npm test\`|\n|${'x'.repeat(60)}|end|`, 'end');
    const cells = await answer.evaluate((view) =>
        [...view.querySelectorAll('[dir=auto]')].map((cell) => {
            const text = document.createRange();
            text.selectNodeContents(cell);
            const { width, height } = text.getBoundingClientRect();
            const column = cell.parentElement!.clientWidth;
            // A line is 24 pixels high, so a height of 48 counts as two lines. A column of the
            // greatest width, 360, leaves 336 for its text.
            return { lines: Math.round(height / 24), isInside: width <= column - 24 && column <= 360 };
        }),
    );
    // The cells come in reading order: two headings, the hash, the command, the 60 letters and
    // "end". Just the 60 letters may take a second line.
    expect(cells.map(({ lines }) => lines)).toEqual([1, 1, 1, 1, 2, 1]);
    expect(cells.filter(({ isInside }) => !isInside)).toEqual([]);

    // Also in a short row each cell stands below its heading, and only the last column closes the frame.
    const writes = 'many at once, and from many places';
    await show(`|Name|Postgres|SQLite|DuckDB|\n|-|-|-|-|\n|Writes|${writes}|one|few|\n|Size|large|`, 'large');
    const placeOf = async (words: string) => (await answer.getByText(words, { exact: true }).boundingBox())!;
    expect((await placeOf('large')).x).toBeCloseTo((await placeOf('Postgres')).x);
    const beyondLast = await answer.getByText('DuckDB').evaluate((heading) => {
        const column = heading.parentElement!;
        let frame = column;
        // Climbs from the heading to the nearest ancestor with a rounded upper right corner, which
        // is taken for the frame. Without such an ancestor the climb would run past the root and
        // throw.
        while (getComputedStyle(frame).borderTopRightRadius === '0px') frame = frame.parentElement!;
        return frame.getBoundingClientRect().right - column.getBoundingClientRect().right;
    });
    expect(beyondLast).toBeCloseTo(1);

    // In Arabic and Hebrew code keeps its order.
    await show('שלום `./run.sh --all`', './run.sh');
    const order = await answer.getByText('./run.sh').evaluate((code) => {
        const text = document.createRange();
        // Measures single characters of "./run.sh --all": the dot at 0, the "r" at 2 and an "l" at
        // 12. Were the code laid out in the direction of the Hebrew around it, the leading dot
        // could land to the right of the others. Rising x positions show that it did not.
        return [0, 2, 12].map((at) => {
            text.setStart(code.firstChild!, at);
            text.setEnd(code.firstChild!, at + 1);
            return text.getBoundingClientRect().x;
        });
    });
    expect(order).toEqual(order.toSorted((a, b) => a - b));

    // A long list is shown completely, but never more of it at once than a frame can bear.
    await answer.evaluate(watchGrowth);
    const entries = Array.from({ length: 1_000 }, (_, at) => `- Entry ${at + 1}.`);
    await show(entries.join('\n'), 'Entry 1000.');
    expect(Number(await answer.getAttribute('data-growth'))).toBeLessThanOrEqual(200);

    // Two ways to push text off the screen: a name of 204 letters without a space, and an entry
    // indented by 90 blanks.
    await show(`- /${'long_folder_name_'.repeat(12)}\n${' '.repeat(90)}- deep`, 'deep');
    for (const text of ['long_folder', 'deep']) {
        const { x, width } = (await answer.getByText(text).boundingBox())!;
        expect(x + width, text).toBeLessThan(PHONE.width);
    }
    expect(errors).toEqual([]);
    await close();
});

it('a hold hands the whole text to the selection screen when the settings say so', async () => {
    const credentials = { token: 'e30.eyJzdWIiOiJhZGEifQ.x', secret: 'A'.repeat(43) };
    const { page, close } = await openPhone(`${app.url}/gallery?section=Markdown`, { credentials });
    // The setting goes straight into the storage, behind the back of the running app, hence the
    // reload.
    await page.evaluate(`localStorage.setItem('account/local-settings', 's{"markdownCopyV2":true}')`);
    await page.reload();
    const paragraph = page.getByText('The cause:');
    await paragraph.hover();
    // The button stays down until the address has changed. Letting go earlier would make this a
    // tap instead of a hold.
    await page.mouse.down();
    await page.waitForURL(/\/text-selection\?textId=temp_/);
    await page.mouse.up();
    await close();
});
