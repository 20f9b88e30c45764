/*
 * Drives the app's page with a simulated finger and checks, on the side of a simulated agent,
 * which taps counted. Helpers start a session with open requests, and `heard` collects the answers
 * as the agent gets them. Many tests measure a control, let something change, and tap at a time
 * they reckon themselves: SOON after the change a tap must decide nothing, after REST it must
 * work. Others check where the list stands while the agent writes on. All share one stage, one
 * page and one finger, so a changed window size has to be put back.
 */
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import type { Turn } from '../../dev/computer/agent/turn';
import { openPairing } from '../../dev/computer/pairing';
import { lookAt } from './support/controls';
import { middleOf, takeFinger } from './support/finger';
import { holdNextAnswer } from './support/refusedAnswer';
import { onSessionScreen, receivedBy, type SessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';
import { speak } from './support/talk';
import { onTranscript } from './support/transcriptList';

const stage = await openStage();
const { computer, command } = stage.local;

/** How soon a finger comes down that was on its way when something changed. */
const SOON = 200;
/** After this time a finger has seen what stands on the screen now. */
const REST = 700;

/**
 * Both are filled in `beforeAll` and used by the helpers below as well, so no helper may be called
 * while the tests are still being collected.
 */
let screen: SessionScreen;
let finger: Awaited<ReturnType<typeof takeFinger>>;
beforeAll(async () => {
    screen = onSessionScreen(await stage.openSignedIn());
    await screen.page.getByText("Ada's laptop").first().waitFor();
    finger = await takeFinger(screen);
});
afterAll(() => screen.close());

/** Finds this answer to the request for that command. */
const answerTo = (asked: string, answer = 'Yes') =>
    screen.page
        .getByTestId('tool-row')
        .filter({ hasText: asked, visible: true })
        .getByRole('button', { name: answer, exact: true });

/** An agent that asks for several commands at once, and notes the answers. Its session is not opened yet. */
async function asksAtOnceUnseen(title: string, ...commands: string[]) {
    const session = await computer.startSession({ title });
    const heard: string[] = [];
    // Set when the turn begins. `ask` and `say` reach the turn through this variable, which lets a
    // test go on asking and writing after this function has returned.
    let turn: Turn | undefined;
    // The note is added when `use` comes back, so `heard` is in the order of the answers and not
    // of the questions. A refused `git gc` adds 'no to git gc'.
    const ask = async (run: string) => {
        const outcome = await turn!.use(finishedTool('Bash', { command: run }, 'Done'), { ask: true });
        heard.push(`${outcome ? 'yes' : 'no'} to ${run}`);
    };
    // `turn` has to be set before `ask` runs, because `ask` uses it at once. Callers answer the
    // commands after this function has returned, so `begin` must come back while its callback is
    // still waiting.
    await session.begin(async (begun) => {
        turn = begun;
        await Promise.all([...commands.map(ask), turn.stay()]);
    });
    const say = (words: string) => turn!.say(words);
    const write = async (count: number, when: string) => {
        for (let at = 1; at <= count; at++) await say(`Line ${at} of what ${when}.`);
    };
    return { session, heard, ask, say, write };
}

/** An agent whose lines fill the screen, and that does not ask for anything yet. */
async function writesOn(title: string) {
    const agent = await asksAtOnceUnseen(title, 'npm test');
    const { record, answers } = agent.session;
    // Approves the first request on the computer's side, without a tap. Left open, it would be one
    // more request beside those that the tests make and count.
    for (const id of Object.keys(record.state.requests ?? {})) await answers.answerPermission(id, { approved: true });
    await agent.write(20, 'was before');
    await screen.show(agent.session);
    await screen.text('Line 20 of what was before.').waitFor();
    // Emptied in place, because `ask` keeps pushing to this same array. Tests can then compare
    // `heard` with their own answers alone.
    agent.heard.length = 0;
    return agent;
}

/** Whether a finger would touch this view. */
const isInSight = (view: Locator) =>
    view.evaluate((element) => {
        // Asks what lies at the centre of the view. Outside the window `elementFromPoint` gives
        // null, and `contains(null)` is false, so a view that is scrolled away counts as out of
        // sight, just like one that is covered.
        const { left, top, width, height } = element.getBoundingClientRect();
        return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    });

async function expectAnswers(...asked: string[]): Promise<void> {
    for (const run of asked) {
        const yes = answerTo(run);
        // A missing button makes `isEnabled` throw after 100 ms. The `catch` turns that into "not
        // ready", so the poll looks again instead of failing.
        const isReady = async () => (await yes.isEnabled({ timeout: 100 }).catch(() => false)) && isInSight(yes);
        await expect.poll(isReady, { message: run }).toBe(true);
    }
}

async function asksAtOnce(...commands: string[]) {
    const agent = await asksAtOnceUnseen('Seen', ...commands);
    await screen.show(agent.session);
    for (const run of commands) await expect.poll(() => answerTo(run).isEnabled()).toBe(true);
    return agent;
}

/** Once this command is allowed, its row shrinks to a single line. */
const LONG_COMMAND = `git status${'\ngit fetch'.repeat(5)}`;

async function rest(): Promise<void> {
    await screen.page.waitForTimeout(REST);
}

// Each row names an event that happens while the finger is under way. The third request gets no
// answer in this test, so it is not awaited, and its `catch` swallows whatever ends it.
it.each<[string, (agent: Awaited<ReturnType<typeof asksAtOnce>>, comeBack: () => void) => void]>([
    ['the decision about the other one comes back', (_, comeBack) => comeBack()],
    ['a third request comes', ({ ask }) => void ask('npm test').catch(() => {})],
    ['a text comes', ({ say }) => void say('Meanwhile I look at the rest.')],
])('when %s, a finger on its way to an answer that has moved decides nothing', async (_, happen) => {
    const agent = await asksAtOnce('git push --force', LONG_COMMAND);
    const { session, heard } = agent;
    let comeBack: (() => void) | undefined;
    // Taken before the spy replaces the method, and bound so that it keeps its `this`. The spy
    // holds back the first answer alone; the later refusal goes straight to the original.
    const answer = session.answers.answerPermission.bind(session.answers);
    vi.spyOn(session.answers, 'answerPermission').mockImplementationOnce(async (id, given) => {
        await new Promise<void>((resolve) => {
            comeBack = resolve;
        });
        return answer(id, given);
    });
    await rest();
    await answerTo('git status').tap();
    await expect.poll(() => answerTo('git status').getByTestId('answer-ring').count()).toBe(1);
    // The ring tells of an answer under way on the phone, `comeBack` that it has reached the
    // computer. Without this wait `comeBack!` could still be undefined below.
    await expect.poll(() => comeBack).toBeDefined();

    const yes = answerTo('git push --force');
    // Watching starts before the event, or the move could be missed. The button is measured again
    // after the move, so the finger is on target: for a move at 5000 the tap has the time 5200,
    // and still it must not count.
    const movement = await finger.movementOf(yes);
    happen(agent, comeBack!);
    const movedAt = await movement();
    await finger.tap(await middleOf(yes), movedAt + SOON);
    // In the first case this has been called already, and resolving a promise twice has no effect.
    // In the other two it releases the held answer, so all three cases end with the same list.
    comeBack!();
    await expect.poll(() => heard).toEqual([`yes to ${LONG_COMMAND}`]);

    await rest();
    await answerTo('git push --force', 'No, and provide feedback').tap();
    await expect.poll(() => heard).toEqual([`yes to ${LONG_COMMAND}`, 'no to git push --force']);
    session.abort();
});

it('a finger that comes again to an answer takes no other one that a note of failure has lifted to its place', async () => {
    const { session, heard } = await asksAtOnce('git push --force');
    // Catches the next answer and lets it fail when `fail` is called, so it has to be set up
    // before the tap.
    const fail = holdNextAnswer(stage.local.testAccount!.account, session);
    await rest();
    const yes = answerTo('git push --force');
    const place = await middleOf(yes);
    await finger.tap(place);
    await expect.poll(() => yes.getByTestId('answer-ring').count()).toBe(1);
    await rest();
    const movement = await finger.movementOf(yes);
    await fail();
    // Aims at the old place, not at where "Yes" has gone. Another answer may lie there now, so an
    // empty `heard` shows that neither a "yes" nor a "no" was taken from this tap.
    await finger.tap(place, (await movement()) + SOON);
    await rest();
    expect(heard).toEqual([]);
    await yes.tap();
    await expect.poll(() => heard).toEqual(['yes to git push --force']);
    session.abort();
});

it('while an agent writes on and on, one tap answers a request that somebody has scrolled back to', async () => {
    const { session, heard, say } = await asksAtOnceUnseen('Long ago', 'git push --force');
    const { page } = screen;
    // Thirty lines after the request put it far from the newest end, so it has to be scrolled to.
    for (let at = 1; at <= 30; at++) await say(`Line ${at} of what I found before.`);
    await screen.show(session);
    let isWriting = true;
    // Runs beside the test and looks at `isWriting` before each line. With a pause of 300 ms
    // between lines, the list keeps growing during the rest and the tap below.
    const writing = (async () => {
        for (let at = 1; isWriting; at++) {
            await say(`Line ${at} of what I found meanwhile.`);
            await page.waitForTimeout(300);
        }
    })();
    // The wheel acts on whatever lies under the mouse, so the mouse goes over the list first. Each
    // look of the poll then scrolls up by 200 until the answer is there and enabled.
    await page.mouse.move(200, 300);
    await expect
        .poll(async () => {
            await page.mouse.wheel(0, -200);
            return answerTo('git push --force')
                .isEnabled({ timeout: 100 })
                .catch(() => false);
        })
        .toBe(true);
    await rest();
    await answerTo('git push --force').tap();
    await expect.poll(() => heard).toEqual(['yes to git push --force']);
    // The loop is told to stop and its last line is awaited before the abort, which could
    // otherwise end the turn while `say` is still using it.
    isWriting = false;
    await writing;
    session.abort();
});

it('at the newest end a request stands still while its agent writes on, and the list follows again once it is answered', async () => {
    const { session, heard, ask, say, write } = await writesOn('Busy');
    void ask('git push --force').catch(() => {});
    const yes = answerTo('git push --force');
    await expect.poll(() => yes.isEnabled()).toBe(true);
    // The finger later uses this stored place instead of measuring again, after eight more lines
    // have come. It would miss if the request had moved.
    const place = await middleOf(yes);
    await write(8, 'I found meanwhile');
    await rest();
    await screen.picture('taps-busy');
    expect(await middleOf(yes)).toEqual(place);
    await finger.tap(place);
    await expect.poll(() => heard).toEqual(['yes to git push --force']);
    await say('That was all.');
    // A line without a box gives undefined, which does not pass, so the poll goes on until the
    // list has followed and the line's top edge is above 800.
    await expect.poll(async () => (await screen.text('That was all.').boundingBox())?.y).toBeLessThan(800);
    session.abort();
});

it('a second request waits below until the first one has its answer, however much room there is', async () => {
    const { session, heard, ask } = await writesOn('One by one');
    void ask('git push').catch(() => {});
    const first = answerTo('git push');
    await expect.poll(() => first.isEnabled()).toBe(true);
    const place = await middleOf(first);
    void ask('rm -r build').catch(() => {});
    // Looking before the computer holds both requests would prove nothing about the second one.
    // The loop then looks three times, 700 ms apart, so that a late shift is noticed too.
    await expect.poll(() => Object.keys(session.record.state.requests ?? {})).toHaveLength(2);
    for (let look = 0; look < 3; look++) {
        await rest();
        expect(await middleOf(first)).toEqual(place);
    }
    await finger.tap(place);
    await expect.poll(() => heard).toEqual(['yes to git push']);
    await expectAnswers('rm -r build');
    session.abort();
});

it('whoever opens a session finds its request, however much a sub-agent has written below it', async () => {
    const { session, write } = await asksAtOnceUnseen('Long below', 'git push');
    await write(30, 'I found meanwhile');
    await screen.show(session);
    await expectAnswers('git push');
    session.abort();
});

it('of four requests that come together the first stands in sight, and each answer leads to the next one', async () => {
    const { session, heard, ask, write } = await writesOn('Four');
    // Four added lines make each command five lines long, and so its row high. The agent must hear
    // the answers in exactly this order.
    const commands = ['git pull', 'git merge', 'git push', 'git gc'].map((run) => `${run}${'\ngit status'.repeat(4)}`);
    for (const run of commands) void ask(run).catch(() => {});
    await write(10, 'I found meanwhile');
    for (const [at, run] of commands.entries()) {
        await expectAnswers(run);
        await lookAt(answerTo(run));
        await finger.tap(await middleOf(answerTo(run)));
        await expect.poll(() => heard).toHaveLength(at + 1);
    }
    expect(heard).toEqual(commands.map((run) => `yes to ${run}`));
    // With no request left, the list has to be back at its newest end, where the last of the ten
    // lines stands.
    await expect.poll(() => isInSight(screen.text('Line 10 of what I found meanwhile.'))).toBe(true);
    session.abort();
});

it('who writes to an agent that waits keeps the answers in sight, and sees what they wrote', async () => {
    const { session, ask, write } = await writesOn('Meanwhile');
    void ask('git push').catch(() => {});
    await expectAnswers('git push');
    await screen.send('Use the main branch');
    await expect.poll(() => isInSight(screen.text('Use the main branch'))).toBe(true);
    await expectAnswers('git push');
    const place = await middleOf(answerTo('git push'));
    await write(10, 'I found meanwhile');
    await rest();
    expect(await middleOf(answerTo('git push'))).toEqual(place);
    session.abort();
});

it('an answer leads back to an earlier request just above, and a key scrolls as a finger does', async () => {
    const { session, heard, ask, write } = await writesOn('Look round');
    const { page } = screen;
    const [early, late] = ['git push', 'git gc'].map((run) => `${run}${'\ngit status'.repeat(8)}`) as [string, string];
    void ask(early).catch(() => {});
    await expectAnswers(early);
    await write(8, 'I found meanwhile');
    void ask(late).catch(() => {});
    await expect.poll(() => Object.keys(session.record.state.requests ?? {})).toHaveLength(2);
    const { list, offset, scrollTo } = onTranscript(page);
    // The offset is 0 at the newest end and grows towards older lines. PageUp must therefore raise
    // it, from 0 to more than 300 for example.
    const before = await offset();
    await list.focus();
    await page.keyboard.press('PageUp');
    await expect.poll(offset).toBeGreaterThan(before + 300);
    await rest();
    const away = await offset();
    await write(1, 'comes late');
    await rest();
    // A new line lengthens the way to the newest end. For a reader who stays at the same lines the
    // offset grows, so a larger value shows that the list did not follow.
    expect(await offset()).toBeGreaterThan(away);

    await scrollTo(0);
    await expectAnswers(late);
    await rest();
    await finger.tap(await middleOf(answerTo(late)));
    await expect.poll(() => heard).toEqual([`yes to ${late}`]);
    await expectAnswers(early);
    session.abort();
});

it('whoever goes to the newest end by a key stays there, also on the way to a request', async () => {
    const { session, ask, write } = await writesOn('Gone past');
    void ask('git push').catch(() => {});
    await expectAnswers('git push');
    await write(30, 'I found meanwhile');
    const { list, offset } = onTranscript(screen.page);
    await list.focus();
    await screen.page.keyboard.press('Home');
    // Runs inside the page, because the key has to come two frames after the click, while the list
    // may still be moving, and calls from outside could take longer. A click from code does not
    // move the focus, so the key still goes to the focused list.
    await screen.button('Scroll to the newest message').evaluate(async (arrow: HTMLElement) => {
        arrow.click();
        for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
        document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }));
    });
    await expect.poll(offset).toBe(0);
    await write(1, 'comes late');
    await expect.poll(() => isInSight(screen.text('Line 1 of what comes late.'))).toBe(true);
    session.abort();
});

it('a double tap on "Delete Session" only asks, however late the phone tells of the second tap', async () => {
    const session = await computer.startSession();
    await screen.show(session);
    await screen.button('Details').click();
    const row = screen.text('Delete Session');
    await row.waitFor();
    await rest();
    // Read before the first tap and used for both. The second is made when the dialog is ready,
    // however long that takes, yet it bears the time `at` + 200, like a tap that is reported late.
    const at = await finger.now();
    const { y } = await middleOf(row);
    await finger.tap({ x: 300, y }, at);
    const sure = screen.page.getByRole('alertdialog').getByRole('button', { name: 'Delete Session' });
    await expect.poll(() => sure.isEnabled()).toBe(true);
    await finger.tap(await middleOf(sure), at + SOON);
    await rest();
    expect(session.record.exists).toBe(true);
    await sure.tap();
    await expect.poll(() => session.record.exists).toBe(false);
});

it('a finger that has opened a menu by its hold presses nothing there as it lifts', async () => {
    const session = await computer.startSession();
    await session.play((turn) => turn.say('Ready'));
    await screen.show(session);
    await screen.send('Copy me');
    const copy = screen.button('Copy').and(screen.page.locator('[role=dialog] *'));
    await finger.hold(await middleOf(screen.text('Copy me')), () => copy.waitFor());
    // If lifting the finger had pressed "Copy" and closed the menu, the next tap would find no
    // button.
    await rest();
    await copy.tap();
    await expect.poll(() => copy.count()).toBe(0);
});

/** Enough answers to fill the screen from top to bottom. */
const OFFERS = `<options>\n${Array.from({ length: 12 }, (_, at) => `<option>Answer ${at + 1}</option>`).join('\n')}\n</options>`;

it('a double tap sends one offered answer, and none that lay below a menu', async () => {
    const session = await computer.startSession();
    await session.play((turn) => turn.say(`What now?\n\n${OFFERS}`));
    await screen.show(session);
    const sent = async () => (await receivedBy(session)).map(({ text }) => text);
    const offer = screen.button('Answer 11');
    await expect.poll(() => offer.isEnabled()).toBe(true);
    await rest();

    const menu = screen.page.getByRole('radio').filter({ visible: true });
    await screen.button(/Permission/i).click();
    await menu.last().waitFor();
    await screen.picture('taps-menu');
    const item = await middleOf(menu.nth(3));
    const now = await finger.now();
    await finger.tap(item, now);
    await menu.last().waitFor({ state: 'detached' });
    // Makes sure that an answer really lies where the menu item was. Otherwise the second tap
    // could hit nothing, and the empty list below would prove nothing.
    expect(await screen.page.evaluate(({ x, y }) => document.elementFromPoint(x, y)?.textContent, item)).toMatch(
        /^Answer/,
    );
    await finger.tap(item, now + SOON);
    await rest();
    expect(await sent()).toEqual([]);

    const place = await middleOf(offer);
    const again = await finger.now();
    await finger.tap(place, again);
    await finger.tap(place, again + SOON);
    await rest();
    expect(await sent()).toEqual(['Answer 11']);
});

it('an offered answer that moves when its turn ends takes no tap that was meant for its neighbour', async () => {
    const session = await computer.startSession();
    // A promise runs its executor at once, so this empty function is replaced before `play`
    // starts. Calling `end` lets the turn finish, which moves the offered answers.
    let end = () => {};
    const ended = new Promise<void>((resolve) => {
        end = resolve;
    });
    void session.play(async (turn) => {
        await turn.say('And now?\n\n<options>\n<option>Keep all</option>\n<option>Delete all</option>\n</options>');
        await ended;
    });
    await screen.show(session);
    const keep = screen.button('Keep all');
    await expect.poll(() => keep.isEnabled()).toBe(true);
    await rest();
    const place = await middleOf(keep);
    const movement = await finger.movementOf(keep);
    end();
    await finger.tap(place, (await movement()) + SOON);
    await rest();
    expect(await receivedBy(session)).toEqual([]);
    await keep.tap();
    await expect.poll(async () => (await receivedBy(session)).map(({ text }) => text)).toEqual(['Keep all']);
});

it.each([
    [412, 915],
    [740, 360],
])('at %i × %i a double tap on "Send" answers no question of the gate', async (width, height) => {
    const session = await computer.startSession();
    await screen.page.setViewportSize({ width: 412, height: 915 });
    await screen.show(session);
    await screen.play('playMicrophone', { permission: 'granted', level: -20 });
    await command('voice text "Delete the logs"');
    await speak(screen);
    // The words are spoken in the tall window, and the size under test is set afterwards, so it
    // applies to "Send" and the gate.
    await screen.page.setViewportSize({ width, height });
    const send = screen.button('Send').first();
    await expect.poll(() => send.isEnabled()).toBe(true);
    await rest();
    const at = await finger.now();
    await finger.tap(await middleOf(send), at);
    const approve = screen.button(/this session/);
    await approve.waitFor();
    await screen.picture(`taps-gate-${width}`);
    await finger.tap(await middleOf(approve), at + SOON);
    await rest();
    expect(computer.gate.pending).not.toBeNull();
    await approve.tap();
    await expect.poll(async () => (await receivedBy(session)).map(({ text }) => text)).toEqual(['Delete the logs']);
    // The page is shared, so the tests that follow need the usual size back.
    await screen.page.setViewportSize({ width: 412, height: 915 });
});

/**
 * Taps a control that came into sight at `since`, like a finger that had been tapping there before. That must decide
 * nothing.
 */
async function tapOn(control: Locator, since: number, isDecided: () => boolean): Promise<void> {
    await control.waitFor();
    const place = await middleOf(control);
    // The times count from `since`, not from the moment the control was found: with `since` at
    // 1000 the taps bear 1033, 1300 and 1480, all less than REST after it.
    for (const after of [33, 300, 480]) await finger.tap(place, since + after);
    await rest();
    expect(isDecided()).toBe(false);
    // The same control then has to work, or a button that never reacts would pass the check above.
    await control.tap();
    await expect.poll(isDecided).toBe(true);
}

it('a request takes no tap before it has been seen: its screen was prepared, or lay below another', async () => {
    const { page, button } = screen;
    const yes = answerTo('git push --force');
    const below = await asksAtOnce('git push --force');
    await button('Details').click();
    await screen.text('Quick Actions').waitFor();
    await rest();
    let since = await finger.now();
    await button('Back').last().click();
    await tapOn(yes, since, () => below.heard.length > 0);
    below.session.abort();
    await page.goto(stage.app.url);

    const prepared = await asksAtOnceUnseen('Prepared', 'git push --force');
    const row = button(/^Prepared/).first();
    await row.waitFor();
    const request = page.getByTestId('tool-row').filter({ hasText: 'git push --force' });
    // Waits for "attached" and not for "visible": the session's screen has to exist before its row
    // is tapped, without having been seen.
    await finger.scrollFrom(await middleOf(row), () => request.waitFor({ state: 'attached' }));
    // If that took long, the finger has also opened the row's menu.
    await page.keyboard.press('Escape');
    await rest();
    since = await finger.now();
    await row.tap();
    await tapOn(yes, since, () => prepared.heard.length > 0);
    prepared.session.abort();
});

it('whoever comes from another app where they tapped on and on allows nothing, clears no goal, and lets nobody in', async () => {
    const comeBack = async () => {
        await screen.play('setAppState', 'background');
        await rest();
        // Taken while the app is still in the background, so the taps count from before the
        // return.
        const since = await finger.now();
        await screen.play('setAppState', 'active');
        return since;
    };
    const { session, heard } = await asksAtOnce('git push --force');
    await tapOn(answerTo('git push --force'), await comeBack(), () => heard.length > 0);
    session.abort();
    await command('goal');
    await screen.button('Clear goal').waitFor();
    await tapOn(
        screen.button('Clear goal'),
        await comeBack(),
        () => session.record.state.agentGoalStatus?.status !== 'active',
    );

    const { link, paired } = await openPairing(computer);
    // `tapOn` calls its check without awaiting it, so the pairing is noted in a flag that can be
    // read at once.
    let isPaired = false;
    void paired.then(() => {
        isPaired = true;
    });
    await screen.page.goto(`${stage.app.url}/terminal?${link.split('?')[1]}`);
    await tapOn(screen.button('Accept Connection'), 0, () => isPaired);
});

it('a quick second tap opens no second page: one step leads back', async () => {
    const { page, button } = screen;
    const session = await computer.startSession({ harness: 'claude', title: 'Twice' });
    await session.play(async (turn) => {
        await turn.use(finishedTool('Read', { file_path: `${session.path}/README.md` }, 'Done'));
    });
    await screen.show(session);
    const at = `${stage.app.url}/session/${session.id}`;
    const pages: [string, Locator][] = [
        [at, page.getByTestId('tool-row').getByRole('button')],
        [`${at}/info`, button(/^Changes/)],
        [`${at}/info`, button(/^View Machine/)],
        [`${at}/files`, button(/^new\.txt/)],
    ];
    for (const [address, opener] of pages) {
        // The second "/info" entry finds the page already there, because the step back has just
        // led to it.
        if (page.url() !== address) await page.goto(address);
        // The phone would give both taps to the control, because the new page is not on the screen yet.
        await opener
            .filter({ visible: true })
            .first()
            .evaluate((control: HTMLElement) => {
                control.click();
                setTimeout(() => control.click(), 50);
            });
        await expect.poll(() => page.url()).not.toBe(address);
        // Leaves time for the second click, 50 ms after the first. Had it opened another page, one
        // step back would lead to the first new page and not to `address`.
        await rest();
        await button('Back').filter({ visible: true }).last().click();
        await expect.poll(() => page.url()).toBe(address);
    }
});
