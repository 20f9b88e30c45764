/*
 * Drives the app in a browser and checks how an agent's tool calls are drawn, as rows and cards in
 * the transcript and as pages of their own. A typical test puts calls into a session, through a
 * named scene or a scripted turn, shows that session on the shared screen, and then reads or
 * presses what appears. The tests use one stage and one screen in turn, so a test that opens
 * several pages goes back before it presses the next row, and a change made to the browser page
 * lasts until that page is loaded anew. Large letters, a missing message and the gallery get
 * separate browser pages, which are closed at the end.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { decide } from './support/controls';
import { isUncut } from './support/isUncut';
import { openPhone } from './support/phone';
import { onSessionScreen, type SessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { onTranscript } from './support/transcriptList';

const stage = await openStage();
const { local } = stage;

/**
 * Assigned in beforeAll, so it can be read inside tests and helpers but not while the module
 * loads. That is why play and onPage look it up when they are called.
 */
let screen: SessionScreen;
beforeAll(async () => {
    screen = onSessionScreen(await stage.openSignedIn('/', { size: { width: 412, height: 1600 } }));
    await screen.page.getByText("Ada's laptop").first().waitFor();
});
afterAll(() => screen.close());

/**
 * The session is asked for after the command has finished, so a scene that starts a session of its
 * own is the one that gets shown.
 */
async function play(scene: string): Promise<void> {
    await local.command(scene);
    await screen.show(await local.computer.session());
}

/**
 * Hidden matches are left out, so text on a page that is still in the document but out of sight
 * cannot satisfy a check.
 */
const onPage = () => screen.page.getByTestId('message-page').filter({ visible: true });

it('pictures of four types show once the line is back, and a damaged one has its badge', async () => {
    const at = 'POST /v1/sessions/{id}/attachments/request-download';
    // The fault must be in place before the scene asks for its pictures, or they could load at the
    // first try. The returned function lifts it again.
    const heal = local.relay.faults.set({ kind: 'status', at, status: 503 });
    await local.computer.startSession();
    await play('images');
    const { page } = screen;
    // More than 3 means at least four badges. Waiting for them proves that the downloads did fail
    // before the fault is lifted.
    await expect.poll(() => page.getByRole('img', { name: 'Error' }).count()).toBeGreaterThan(3);
    heal();
    // The downloads are healed before the connection is dropped, so what is asked for after the
    // drop no longer meets the 503. Nothing is pressed here: the pictures have to come by
    // themselves.
    local.relay.faults.set({ kind: 'connection', at: local.testAccount!.account.id, action: 'drop' });
    for (const [name, type] of Object.entries({
        'badge.png': 'png',
        'photo.jpg': 'jpeg',
        'drawing.webp': 'webp',
        'moving.gif': 'gif',
    })) {
        const picture = page.getByAltText(name).first();
        // An image element has a natural width of 0 until its data is decoded, so this tells a
        // drawn picture from an element that merely exists.
        await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
        expect(await picture.getAttribute('src')).toContain(`data:image/${type};base64,`);
    }
    // The good pictures have loaded by now, so a badge on these two cards can no longer be put
    // down to the refused downloads.
    for (const name of ['damaged.png', 'cut.png']) {
        const card = page.getByTestId('tool-card').filter({ hasText: name }).first();
        await card.getByRole('img', { name: 'Error' }).waitFor();
    }
    await screen.picture('tools-pictures');
});

it('however long the path of a file is, its last folder and the end of its name are in sight', async () => {
    const session = await local.computer.startSession();
    const name = 'MultiFactorAuthenticationConfigurationProvider.test.tsx';
    const components = 'packages/frontend/src/shop/components';
    // The last path is in a right-to-left script, where shortening at the wrong end would hide the
    // very folder that has to stay in sight.
    const folders = [
        ...['orders', 'invoices', 'customers'].map((folder) => `${components}/${folder}`),
        'حزم/الواجهة/المصدر/المتجر/المكونات/العملاء/الفواتير',
    ];
    const changes = [
        { old_string: 'a', new_string: 'b' },
        { old_string: 'c', new_string: 'd' },
    ];
    await session.play(async (turn) => {
        // Five paths with three calls each give 15 rows. The long file name is used once, and the
        // other four paths end in index.ts, so there the folder is what tells them apart.
        for (const path of [`src/components/${name}`, ...folders.map((folder) => `${folder}/index.ts`)]) {
            const file_path = `${session.path}/${path}`;
            await turn.use(finishedTool('Read', { file_path }, 'Done'));
            await turn.use(finishedTool('Edit', { file_path, ...changes[0] }, 'Done'));
            await turn.use(finishedTool('MultiEdit', { file_path, edits: changes }, 'Done'));
        }
    });
    await screen.show(session);
    const areUncut = async (words: string) => {
        // The words must stand at the end of the text, apart from the count that a call with two
        // edits adds. Each ending therefore matches three rows: one Read, one Edit and one
        // MultiEdit.
        const lines = screen.text(new RegExp(`${words}( \\(2 edits\\))?$`));
        await expect.poll(() => lines.count()).toBe(3);
        return Promise.all((await lines.all()).map((line) => isUncut(line, words)));
    };
    // The first ending belongs to the long file name, the others are the last folders:
    // "packages/frontend/src/shop/components/orders" gives "orders". The words are passed as the
    // message, so a failure names the path it is about.
    for (const words of ['.test.tsx', ...folders.map((folder) => folder.split('/').at(-1)!)]) {
        expect(await areUncut(words), words).toEqual([true, true, true]);
    }

    // In large letters the name also has room behind a long word.
    const large = await stage.openSignedIn(`/session/${session.id}`, {
        locale: 'pl-PL',
        letters: 2,
        size: { width: 320, height: 1600 },
    });
    const row = large.page.getByRole('button', { name: /^Odczytano: .*index\.ts$/ }).last();
    expect(await isUncut(row.getByText('/index.ts', { exact: true }))).toBe(true);
    await large.close();
});

it('the lines of a document break, and it folds before the answer is far away', async () => {
    const session = await local.computer.startSession();
    // Sixty lines numbered 0 to 59, each made long enough by the repeated words to need a second
    // row on a screen 412 wide.
    const lines = Array.from({ length: 60 }, (_, at) => `Step ${at} takes ${'a while and '.repeat(5)}five days.`);
    const file_path = `${session.path}/plan.md`;
    await session.play(async (turn) => {
        await turn.use(finishedTool('Write', { file_path, content: lines.join('\n') }, 'Done'));
        // Old and new text differ in one word near the end of the line. If the line did not break,
        // that word would lie beyond the right edge, which the check of its x position below would
        // catch.
        const edit = { file_path, old_string: lines[50], new_string: lines[50]!.replace('five', 'ten') };
        await turn.use(finishedTool('Edit', edit, 'Done'));
        await turn.say('The plan is written.');
    });
    await screen.show(session);
    expect((await screen.text('ten').boundingBox())!.x).toBeLessThan(412);
    // With 20 of the 60 lines folded away, 40 are shown, so the last one in sight is number 39.
    const last = screen.text(/^Step 39 /);
    const before = await last.boundingBox();
    // Two times 18 makes 36 pixels, the height of a line that has broken once.
    expect(before!.height).toBe(2 * 18);
    await screen.pictures('tools-document');
    await screen.button('Show 20 more lines').click();
    await screen.text(/^Step 59 /).waitFor();
    // With 0 digits the two positions may differ by less than half a pixel. Unfolding adds lines
    // below and must not move the line that is being read.
    expect((await last.boundingBox())!.y).toBeCloseTo(before!.y, 0);
});

it('a patch keeps a removed comment, and each of its files opens alone, whatever its name', async () => {
    await play('calls removed-comment');
    // In a patch a removed line gets a minus in front, so this comment becomes "--- keep for the
    // audit", which looks like the header of a file. A reader that goes by the first characters
    // alone would lose it.
    await screen.text('-- keep for the audit').waitFor();
    // Both names break if they are decoded once too often: "100%.md" holds no valid percent escape
    // and makes decodeURIComponent throw, while "a%20b+c.md" would turn into "a b+c.md" and match
    // no file.
    for (const [name, content] of Object.entries({ '100%.md': 'All of it', 'a%20b+c.md': 'Odd name' })) {
        await screen.page.getByRole('button', { name }).click();
        await onPage().getByText(content).waitFor();
        // The word stands in the removed comment, so finding it here would mean that the page
        // shows more than the file that was pressed.
        expect(await onPage().textContent(), name).not.toContain('audit');
        await screen.button('Back').click();
    }
});

it('a row opens its page, where a megabyte of output can be read to its end', async () => {
    await play('calls long-output');
    await screen.button('cat build.log').click();
    await screen.page.getByRole('heading', { name: 'cat build.log' }).waitFor();
    await onPage()
        .getByText(/^line 1 /)
        .waitFor();
    await screen.picture('tools-terminal');
    await expect
        .poll(() => onPage().evaluate((page) => page.textContent?.slice(-51)), { timeout: 60_000 })
        .toMatch(/^line 20000 /);
    await screen.button('Back').click();
});

it('calls end as agents write it: with a picture, or refused at the computer', async () => {
    await play('transcript asWritten');
    await screen.text("You've hit your limit · resets 9pm").waitFor();
    await screen.text('Blue, not red').waitFor();
    expect(await screen.page.getByTestId('transcript').filter({ visible: true }).textContent()).not.toContain(
        'task-notification',
    );

    await screen.button(/^npm test/).click();
    await onPage().getByText('FAIL login').waitFor();
    // The escape character starts a terminal's colour codes. It has to be gone from the text and
    // not just be invisible.
    expect(await onPage().textContent()).not.toContain('\u001B');
    await screen.button('Back').click();
    await screen.button('npm run dev').click();
    await onPage().getByText('running in background').waitFor();
    // A command left running has printed nothing yet, which must not be told as if it had ended
    // without output.
    expect(await onPage().textContent()).not.toContain('no output');
    await screen.button('Back').click();
    await screen.button('Count the buttons').click();
    await onPage().getByText('Three buttons').waitFor();
    await screen.button('Back').click();

    const transcript = onTranscript(screen.page);
    await transcript.scrollTo(await transcript.height());
    await screen.button('rm -rf dist').click();
    await onPage().getByText('STOP what you are doing').waitFor();
    await screen.button('Back').click();
    await screen.button('Read: /home/ada/app/button.png').click();
    await onPage().getByText('image/png').waitFor();
    // The page names the type of the picture, and its encoded bytes must not appear as text.
    expect(await onPage().textContent()).not.toContain('iVBOR');
    await screen.button('Back').click();
});

it('a page tells the whole failure and leads on to the file; a call that nobody runs does not run', async () => {
    const session = await local.computer.startSession();
    // Nine lines, so that finding "reason 9" at the end of the text shows that the failure was not
    // cut after the first few.
    const reasons = Array.from({ length: 9 }, (_, at) => `reason ${at + 1}`).join('\n');
    await session.play(async (turn) => {
        const edit = { file_path: `${session.path}/src/a.txt`, old_string: 'two', new_string: '2' };
        await turn.use(finishedTool('Edit', edit, { text: reasons, isError: true }));
        await turn.use(finishedTool('ExitPlanMode', { plan: '# Quicker\n\n1. **Measure** first' }, 'Approved'));
        // The value holds a line break and quotes, so it shows whether the page prints input as
        // JSON: the quotes then appear with a backslash before them, as the check below expects.
        const notes = { name: 'b.txt', text: 'first\n"second": "line"' };
        await turn.use(finishedTool('mcp__notes__keep', notes, { text: '', structured: { kept: notes } }));
        // The result of this call never comes.
        const { dialect, record } = turn.host;
        const lost = { id: dialect.callId(), name: 'Bash', input: { command: 'sleep 9' } };
        // Appended straight to the record, because turn.use with a finished tool would bring a
        // result along.
        await record.append(dialect.toolCall(turn.id, lost));
    });
    await screen.show(session);
    const { page, button, text } = screen;
    // The turn is over, so the call without a result must not look busy, and no row may show
    // running seconds such as "3.0s".
    await expect.poll(() => button('sleep 9').getAttribute('aria-busy')).toBe('false');
    expect(await text(/^\d+\.0s$/).count()).toBe(0);
    await screen.pictures('tools-at-rest');

    await button(/MCP: Notes Keep/).click();
    await onPage().getByText('\\"second\\": \\"line\\"').first().waitFor();
    await screen.pictures('tools-page-input');
    await button('Back').click();
    await button('Plan proposal').click();
    await onPage().getByRole('heading', { name: 'Quicker' }).waitFor();
    await screen.pictures('tools-page-plan');
    await button('Back').click();

    await button(/src\/a\.txt/).click();
    await onPage()
        .getByText(/reason 9$/)
        .waitFor();
    await screen.pictures('tools-page-failure');
    await onPage().getByRole('link', { name: 'src/a.txt' }).click();
    await page.waitForURL('**/file?*');
});

it("a sub-agent's page tells what it was asked, and all that it did", async () => {
    await play('subagent claude');
    await screen.button(/Search the code/).click();
    await onPage().getByText('Find the flaky test').waitFor();
    // Each of the seven parts is looked for by name, so a page that leaves out some of the work
    // fails.
    for (let part = 1; part <= 7; part++) await onPage().getByText(`part-${part}.test.ts`).first().waitFor();
    await screen.pictures('tools-page-subagent');
    await screen.button('Back').click();

    // This subagent works in the background, and a part of what it did was lost on the way.
    await play('subagent background');
    await screen.button(/Search the code/).click();
    for (let part = 1; part <= 4; part++) await onPage().getByText(`part-${part}.test.ts`).first().waitFor();
    await onPage().getByText('It is login.test.').waitFor();
    expect(await onPage().textContent()).not.toContain('async_launched');
    await screen.button('Back').click();
});

it('an edit that cannot be read shows its input while it asks, and a tap hands its path on unchanged', async () => {
    const session = await local.computer.startSession();
    // With ask set, the call waits for a decision. The test goes on after begin while that
    // question is still open, so the card is seen in its asking state.
    await session.begin(async (turn) => {
        await turn.use(finishedTool('Edit', { file_path: 'ab>é', old_string: null, new_string: 'unseen' }, 'Done'), {
            ask: true,
        });
    });
    await screen.show(session);
    await screen.text(/"new_string": "unseen"/).waitFor();
    await screen.button('ab>é').click();
    await screen.page.waitForURL('**/file?*');
    // The path travels as base64 of its UTF-8 bytes: "ab>" gives "YWI+" and the two bytes of "é"
    // give "w6k=". The plus matters, since searchParams reads a bare one as a space, so the link
    // has to escape it.
    expect(new URL(screen.page.url()).searchParams.get('path')).toBe('YWI+w6k=');
});

it('a command that begins with a Hebrew letter reads as it runs, also in a plan, and is copied as it is', async () => {
    // The first letter is Hebrew, so a view that takes its direction from the text would lay the
    // whole command out from right to left. The second Hebrew letter and the final "#" are the two
    // marks measured below.
    const command = 'א; ls -l; ב echo hi #';
    const session = await local.computer.startSession();
    await session.begin(async (turn) => {
        await turn.use(finishedTool('Bash', { command }, 'hi', 'run'), { ask: true });
    });
    await screen.show(session);
    // Runs inside the browser page, so it may use nothing from the test around it. Laid out from
    // left to right, the "#" ends the line and lies to the right of the second Hebrew letter; from
    // right to left the order is reversed.
    const endsAtTheRight = (view: Element) => {
        // Measures a single character through a range, since one text node can hold the whole
        // command. Nodes without the sign are passed over, and the first one with it decides.
        const leftOf = (sign: string) => {
            const texts = document.createTreeWalker(view, NodeFilter.SHOW_TEXT);
            while (texts.nextNode()) {
                const text = texts.currentNode as Text;
                const range = document.createRange();
                const at = text.data.indexOf(sign);
                if (at < 0) continue;
                range.setStart(text, at);
                range.setEnd(text, at + 1);
                return range.getBoundingClientRect().left;
            }
            // Comparisons with NaN are false, so a sign that is not drawn yet counts as not in
            // order and the poll tries again.
            return Number.NaN;
        };
        return leftOf('ב') < leftOf('#');
    };
    const asked = screen.text(/ls -l/);
    await expect.poll(() => asked.evaluate(endsAtTheRight)).toBe(true);
    await screen.pictures('tools-command-hebrew');
    await asked.click();
    const shown = onPage().getByTestId('terminal');
    await expect.poll(() => shown.evaluate(endsAtTheRight)).toBe(true);
    expect(await screen.page.getByRole('heading', { name: command }).last().evaluate(endsAtTheRight)).toBe(true);
    await screen.pictures('tools-command-hebrew-page');
    // A selection turned into a string stands for what copying gives. The left-to-right mark is
    // invisible, so it is looked for by its code: pasted into a shell it would change the command.
    const copied = await shown.evaluate((view) => {
        getSelection()!.selectAllChildren(view);
        return String(getSelection());
    });
    expect(copied).toContain(command);
    expect(copied).not.toContain('\u200E');
    await screen.button('Back').click();

    const planned = await local.computer.startSession();
    await planned.begin(async (turn) => {
        const plan = `\`\`\`sh\n${command}\n\`\`\``;
        await turn.use(finishedTool('ExitPlanMode', { plan }, 'Approved'), { ask: true });
    });
    await screen.show(planned);
    const card = screen.page.getByTestId('tool-card').filter({ visible: true, hasText: 'ls -l' });
    await expect.poll(() => card.evaluate(endsAtTheRight)).toBe(true);
    await screen.pictures('tools-command-hebrew-plan');
});

it('an agent that asks for leave to ask tells all its questions, and the letters that no typeface draws', async () => {
    const session = await local.computer.startSession();
    // The last character lies beyond U+FFFF and so takes two UTF-16 units in a string. That is why
    // two replacement characters are expected for it below.
    const questions = ['Which colour?', 'Push all keys?\u{E0059}'].map((question) => ({ question }));
    await session.begin(async (turn) => {
        await turn.use(finishedTool('request_user_input', { questions }, 'Done'), { ask: true });
    });
    await screen.show(session);
    await screen.text(/"Push all keys\?\uFFFD\uFFFD"/).waitFor();
});

it('a call that cannot be drawn is a plain row, and can still be refused', async () => {
    // Printing fails, as for an input that is nested too deeply.
    await screen.page.evaluate(() => {
        const { stringify } = JSON;
        // Fails only for indented printing of the marked value. Other calls go through to the
        // saved original, so the rest of the app keeps working. The optional chaining matters
        // because null can be passed as well.
        JSON.stringify = (value, replacer, indent) => {
            if (indent && value?.isTooDeep) throw new RangeError('Maximum call stack size exceeded');
            return stringify(value, replacer as null, indent);
        };
    });
    const session = await local.computer.startSession();
    await session.begin(async (turn) => {
        // The outcome is falsy when the call is refused, and the sentence that follows is the
        // proof that the refusal reached the agent.
        const outcome = await turn.use(finishedTool('odd_tool', { isTooDeep: true }, 'Done'), { ask: true });
        if (!outcome) await turn.say('Then I leave it.');
    });
    await screen.show(session);
    const row = screen.page.getByTestId('tool-undrawable').filter({ hasText: 'odd_tool' });
    // The exact list shows that refusing is the one choice offered: a call whose input cannot be
    // shown has no button to allow it.
    await expect.poll(() => row.getByRole('button').allTextContents()).toEqual(['No, and provide feedback']);
    await decide(row.getByRole('button'));
    await screen.text('Then I leave it.').waitFor();
});

it('a command whose colours are late shows plain, and a developer sees the raw call below it', async () => {
    const session = await local.computer.startSession();
    await session.play(async (turn) => {
        await turn.use(finishedTool('Bash', { command: 'echo "late"' }, 'late'));
    });
    // Written before the page is loaded anew, so that the app finds the setting when it starts.
    // The load also removes the changed JSON.stringify of the test before.
    await screen.page.evaluate(() => localStorage.setItem('account/local-settings', 's{"devModeEnabled":true}'));
    await screen.page.goto(`${stage.app.url}/session/${session.id}`);
    await screen.button('echo "late"').waitFor();
    await screen.play('delayBackgroundAnswers', 60_000);
    const waiting = onPage().getByTestId('terminal').locator('[aria-hidden=true]');
    // The wait begins together with the click, since the placeholder may be gone soon after. It
    // asks for an attached element because a visible one is not required here.
    await Promise.all([waiting.first().waitFor({ state: 'attached' }), screen.button('echo "late"').click()]);
    await expect.poll(() => waiting.count()).toBe(0);
    await onPage().getByTestId('terminal').getByText('echo "late"').waitFor();
    await onPage().getByRole('heading', { name: 'Raw JSON (Dev Mode)' }).waitFor();
    await onPage().getByText('"state": "completed"').waitFor();
});

it('the page of a message that is not there leaves by itself', async () => {
    const { id } = await local.computer.session();
    const { page, close } = await stage.openSignedIn(`/session/${id}/message/gone`);
    await page.waitForURL((url) => !url.pathname.includes('/message/'));
    await close();
});

it('no card and no page fails, whatever a call carries', { timeout: 180_000 }, async () => {
    const { page, errors, close } = await openPhone(`${stage.app.url}/gallery?section=Tools`);
    // Sends the event straight to the element, without the checks and the scrolling of a real
    // click, which keeps this long run independent of where the gallery puts its buttons.
    const press = (name: string) => page.getByText(name, { exact: true }).first().dispatchEvent('click');
    for (let seed = 1; seed <= 6; seed++) {
        await press('Odd values');
        // Shows both forms for each seed, beginning with the form that is on the screen already.
        for (const form of seed % 2 ? ['Cards', 'Pages'] : ['Pages', 'Cards']) {
            await press(form);
            // The label carries form and seed, so the counts below cannot be taken from the
            // drawing before. The list of errors is checked at each step, so the first seed that
            // fails is the one named.
            await page.getByTestId(`${form}: ${seed}`).waitFor();
            expect(await page.getByTestId('tool-undrawable').count(), `seed ${seed}`).toBe(0);
            expect(errors, `seed ${seed}`).toEqual([]);
        }
    }
    await close();
});
