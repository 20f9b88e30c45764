/*
 * Checks reading inside things that are longer than the screen: written files, lists, diffs and
 * prose. The place has to survive new messages, a turned phone and opened diff lines, while
 * sending a message has to lead to the newest end. Most tests bring a known line to a known height
 * or offset, let something happen, and compare the place afterwards, either through `data-moved`
 * or through the box or the offset. The page is shared, but each test starts sessions of its own.
 */
import { expect, it } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { decide, lookAt } from './support/controls';
import { takeFinger } from './support/finger';
import { PHONE } from './support/phone';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { speak } from './support/talk';
import { onTranscript, userRecord, watchLine } from './support/transcriptList';

const MESSAGES = 20;
/** No row is lower than this. */
const LEAST_HEIGHT = 20;
/** The height on the screen at which the line is read. */
const EYES = 600;

const { local, openSignedIn } = await openStage({ seed: 23 });
const screen = onSessionScreen(await openSignedIn());
const { page, play, text } = screen;
const { list, height, offset, frames, inSight, scrollTo } = onTranscript(page);
await page.getByText("Ada's laptop").first().waitFor();

const numbered = (name: string, count: number) => Array.from({ length: count }, (_, at) => `${name} ${at + 1}`);

/** How the agent writes on, and what the reader does meanwhile. */
const ways: Record<string, (write: (count: number) => Promise<unknown>) => Promise<unknown>> = {
    async 'one by one'(write) {
        for (let count = 0; count < MESSAGES; count++) {
            const before = await height();
            await write(1);
            // The next message waits until this one has changed the height, so the list has to
            // deal with them singly.
            await expect.poll(height, { interval: 10 }).not.toBe(before);
        }
    },
    'at once': (write) => write(MESSAGES),
    async 'behind another app'(write) {
        await play('setAppState', 'background');
        // Written while the app counts as being in the background, so the list has to take in all
        // of them by the time it is active again.
        await write(MESSAGES);
        await play('setAppState', 'active');
    },
    async 'below another screen'(write) {
        // The title leads to the info screen. The messages come while that one covers the
        // transcript, and going back uncovers it.
        await page.getByText('Read on').filter({ visible: true }).click();
        await page.waitForURL('**/info');
        await write(MESSAGES);
        await page.goBack();
        await list.waitFor();
    },
};

it.each(['Line 20', 'Line 150', 'Line 250', 'Item 5', 'Item 75', 'Item 140'])(
    `"%s" of something long stays where it is being read while ${MESSAGES} messages come`,
    { timeout: 60_000 },
    async (line) => {
        const session = await local.computer.startSession({ harness: 'claude', title: 'Read on' });
        const { dialect, record } = session;
        const file = { file_path: `${session.path}/notes.txt`, content: numbered('Line', 300).join('\n') };
        const call = { id: dialect.callId(), name: 'Write', input: file };
        // The name of the line decides what is long: a file of 300 lines or a list of 150 items.
        // "And on" follows, so that the long thing is not the newest one.
        await record.append([
            userRecord('Write it down'),
            ...(line.startsWith('Line')
                ? [...dialect.toolCall('turn', call), ...dialect.toolOutcome('turn', call, { text: 'Done' })]
                : dialect.text('turn', numbered('- Item', 150).join('\n'))),
            ...dialect.text('turn', 'And on'),
        ]);
        let said = 0;
        // The remarks differ in height: the first has 2 paragraphs, the sixth 7, the seventh 1.
        // The count goes on from one way to the next.
        const remark = () => dialect.text('turn', numbered('Remark', 1 + (++said % 7)).join('\n\n'));

        await screen.show(session);
        await text(line).waitFor();
        const top = (await text(line).boundingBox())!.y;
        await list.evaluate((view, distance) => {
            // A larger offset moves the contents down the screen. A line at 200 needs 400 more to
            // arrive at 600.
            view.scrollTop += distance;
        }, EYES - top);
        await frames();
        await list.evaluate(watchLine, line);
        for (const [name, way] of Object.entries(ways)) {
            const before = await height();
            await way((count) => record.append(Array.from({ length: count }, remark).flat()));
            // The rows add a little less than their heights, because the answer that was the last one loses its button.
            await expect.poll(height).toBeGreaterThan(before + (MESSAGES - 2) * LEAST_HEIGHT);
            await frames();
            expect(Number(await list.getAttribute('data-moved')), name).toBeLessThanOrEqual(1);
        }
    },
);

it('a finger scrolls over a written file too, and whoever turns or halves the phone reads on at the same line', async () => {
    const session = await local.computer.startSession({ harness: 'claude', title: 'Turn round' });
    const { dialect, record } = session;
    const file = { file_path: `${session.path}/notes.txt`, content: numbered('Line', 300).join('\n') };
    const call = { id: dialect.callId(), name: 'Write', input: file };
    const written = [...dialect.toolCall('turn', call), ...dialect.toolOutcome('turn', call, { text: 'Done' })];
    // The lines of this text break anew with every turn of the phone, and the text is measured after the file.
    const prose = `${'Words that fill line after line. '.repeat(100)}\n\nThe end`;
    await record.append([...written, ...dialect.text('turn', prose)]);
    await screen.show(session);
    await text('The end').waitFor();
    await expect.poll(height).toBeGreaterThan(6_000);
    await scrollTo(1_600);
    await text('Line 255').waitFor();

    const before = await offset();
    await (await takeFinger(screen)).scrollFrom({ x: 200, y: EYES });
    // The finger starts on the file itself. If the file kept the gesture to itself, the offset
    // would stay as it was.
    await expect.poll(offset).toBeLessThan(before - 10);

    const place = 350;
    // NaN stands for a line that is not drawn. It passes neither the comparison with `place` nor
    // `isReadable`, so the polls go on until the line is there.
    const top = async () => (await text('Line 255').boundingBox())?.y ?? Number.NaN;
    // The list may go on scrolling for a moment after the finger.
    const bringToEyes = async () => {
        // With the offset at 1,500 and the line at 410, it scrolls to 1,440, which moves the line
        // up to 350.
        await scrollTo((await offset()) + place - (await top()));
        return top();
    };
    await expect.poll(bringToEyes).toBeCloseTo(place, 0);
    // First the phone on its side, then half of its height at the same width.
    for (const [width, low] of [
        [915, 412],
        [412, 430],
    ] as const) {
        await page.setViewportSize({ width, height: low });
        // The line must be clear of the top and of the lowest 200 pixels: between 60 and 212 on
        // its side, between 60 and 230 when halved.
        const isReadable = (at: number) => at > 60 && at < low - 200;
        await expect.poll(async () => isReadable(await top())).toBe(true);
        await page.setViewportSize(PHONE);
        // Back in the first size, the line has to be within half a pixel of where it was, so an
        // error cannot add up over the changes.
        await expect.poll(top).toBeCloseTo(place, 0);
    }
});

it('more lines of a diff open below the pressed line, but above a request whose answers are in sight', async () => {
    const session = await local.computer.startSession({ harness: 'claude', title: 'Show more' });
    const write = (name: string) =>
        finishedTool('Write', { file_path: `${name}.txt`, content: numbered(name, 300).join('\n') }, 'Done');
    const more = page.getByRole('button', { name: /^Show \d+ more lines$/ });
    /** Presses the bar below the line `last`, and returns how far the line `held` has moved until all lines are there. */
    async function open(last: string, held = last): Promise<number> {
        await text(last).waitFor();
        // Diffs from earlier changes may still have bars of their own, so the last one is taken.
        await lookAt(more.last());
        await list.evaluate(watchLine, held);
        await more.last().click();
        // The list keeps only the rows near the screen: the first of the new lines is there, or the last, or both.
        const line = (at: number) => page.getByText(last.replace(/\d+$/, String(at)), { exact: true });
        const next = Number(/\d+$/.exec(last)) + 1;
        // Attached is enough, because the new lines may be drawn outside the visible part.
        await line(next).or(line(300)).first().waitFor({ state: 'attached' });
        await frames();
        return Number(await list.getAttribute('data-moved'));
    }

    const change = (name: string) =>
        session.play(async (turn) => {
            await turn.use(write(name));
        });
    await change('Line');
    await screen.show(session);
    expect(await open('Line 280'), 'at the newest end').toBeLessThanOrEqual(1);
    await text('Line 281').waitFor();

    await change('Note');
    await screen.button('Scroll to the newest message').click();
    await text('Note 280').waitFor();
    // Forty items below the diff, so that after the scroll further down the bar is no longer at
    // the newest end.
    await session.record.append(session.dialect.text('turn', numbered('- Item', 40).join('\n')));
    await text('Item 40').waitFor();
    await scrollTo(700);
    expect(await open('Note 280'), 'above the line that is read').toBeLessThanOrEqual(1);

    // The turn stops at its first question, which is answered further down, so it is still open
    // when the test goes on from here.
    await session.begin(async (turn) => {
        await turn.use(write('Word'));
        await turn.use(finishedTool('Bash', { command: 'npm test' }, 'Passed', 'run'), { ask: true });
        await turn.use(write('Asked'), { ask: true });
    });
    await scrollTo(0);
    await text('Yes').waitFor();
    // The lines open above the request, so it is the button "Yes" that has to stay where it is.
    expect(await open('Word 280', 'Yes'), 'above a request').toBeLessThanOrEqual(1);
    await decide(screen.button('Yes'));
    // How many lines a request shows is not assumed: the last one in the page is looked up, and
    // its text tells `open` where to go on.
    const asked = page.getByText(/^Asked \d+$/).last();
    await asked.waitFor();
    expect(await open((await asked.textContent())!), 'within a request').toBeLessThanOrEqual(1);
});

it('code and tables that were scrolled sideways leave those of other answers at their beginnings', async () => {
    const session = await local.computer.startSession({ harness: 'claude', title: 'Sideways' });
    const wide = 'wide '.repeat(80);
    // The code line has 400 characters and the table 20 columns, so that both are wider than the
    // phone.
    const answer = (name: string) =>
        `${name}\n\`\`\`\n${wide}\n\`\`\`\n|${'a|'.repeat(20)}\n|${'-|'.repeat(20)}\n|${'b|'.repeat(20)}`;
    const { dialect, record } = session;
    await record.append(numbered('Answer', 40).flatMap((name) => dialect.text('turn', answer(name))));
    await screen.show(session);
    await text('Answer 40').waitFor();

    const scrolledSideways = () =>
        list.evaluate((view) => {
            const views = [...view.querySelectorAll('div')].filter(
                ({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 99,
            );
            return [views.length, views.filter(({ scrollLeft }) => scrollLeft > 0).length];
        });
    await list.evaluate((view) => {
        for (const inner of view.querySelectorAll('div')) inner.scrollLeft = 90;
    });
    expect((await scrolledSideways())[1]).toBeGreaterThan(1);
    // Goes in steps up to 4,800, so that the answers on the way are drawn and the scrolled ones
    // are left far behind.
    for (let step = 1; step <= 12; step++) await scrollTo(step * 400);
    const [count, moved] = await scrolledSideways();
    // More than three wide views must be there, since a count of 0 scrolled ones would mean
    // nothing in a list without any.
    expect([count! > 3, moved]).toEqual([true, 0]);
});

it('whoever sends while reading further up is taken to the message, but not to one that was sent elsewhere', async () => {
    const metadata = { permissionMode: 'bypassPermissions' };
    const session = await local.computer.startSession({ harness: 'claude', title: 'Answer', metadata });
    const options = '<options>\n    <option>As offered</option>\n</options>';
    await session.record.append(session.dialect.text('turn', `${options}\n\n${numbered('- Item', 150).join('\n')}`));
    await screen.show(session);
    await text('Item 150').waitFor();
    await scrollTo(2_000);
    const before = await height();
    await session.record.append([userRecord('From elsewhere')]);
    await expect.poll(height).not.toBe(before);
    // A message from elsewhere changes the height, but the offset must not fall towards 0.
    expect(await offset()).toBeGreaterThan(1_900);

    const expectInSight = async (sent: string) => {
        await expect.poll(inSight).toContain(sent);
        await expect.poll(offset).toBe(0);
    };
    await screen.send('From here');
    await expectInSight('From here');

    // The offered answer stands before the 150 items, so its button is at the oldest end.
    await scrollTo(await height());
    await decide(screen.button('As offered'));
    await expectInSight('As offered');

    // While an agent is at work, the same button stops it.
    await screen.button('Hold to talk').waitFor();
    await scrollTo(2_000);
    await play('playMicrophone', { permission: 'granted', level: -20 });
    await local.command('voice text "As spoken"');
    await speak(screen);
    await decide(screen.button('Send').first());
    await expectInSight('As spoken');
});

it('whoever writes while reading further up, and is asked at once, sees their words and the answers', async () => {
    const session = await local.computer.startSession({ harness: 'claude', title: 'Asked at once' });
    await session.record.append(session.dialect.text('turn', numbered('- Item', 150).join('\n')));
    await screen.show(session);
    await text('Item 150').waitFor();
    // Buttons that are disabled or hidden are left out, so that the press meets the request that
    // is open now.
    const yes = page.getByRole('button', { name: 'Yes', exact: true, disabled: false }).filter({ visible: true });
    for (const from of [300, 900, 1_400, 2_000, 3_000]) {
        await scrollTo(from);
        await screen.send('Commit it');
        await expect.poll(offset, { message: `from ${from}` }).toBe(0);
        expect(await inSight()).toContain('Commit it');
        await decide(yes);
        // The next round starts only when the agent has finished, so that its message does not
        // reach a session still at work.
        await expect.poll(() => session.working).toBe(false);
    }
});

it('whoever presses an answer that an ended agent offered long ago reads on there', async () => {
    const session = await local.computer.startSession({ harness: 'agy', title: 'Ended' });
    const options = '<options>\n    <option>As offered</option>\n</options>';
    await session.record.append(session.dialect.text('turn', options));
    for (const message of numbered('Line', 60)) await session.tell({ type: 'message', message });
    await screen.show(session);
    await session.end('computer');
    await text('This session is inactive.').waitFor();
    await scrollTo(await height());
    // Read after the session has ended, because the notice about that may itself move the list.
    const before = await offset();
    await decide(screen.button('As offered'));
    await text(/^This session has ended/).waitFor();
    await screen.button('OK').click();
    // The first value shows that the reader was far from the newest end. Without it, an offset
    // that was 0 all along would pass too.
    expect([before > 1_000, await offset()]).toEqual([true, before]);
});
