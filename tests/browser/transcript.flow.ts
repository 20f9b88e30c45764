/*
 * Checks how the transcript of a session looks and behaves in a browser: folding of turns,
 * copying, chips for commands, the state of sent messages, and rows that cannot be drawn. The
 * setup runs while the module loads, so the tests start with one finished turn on the screen. They
 * then share that screen and run in order, and some build on what the one before has left there.
 * New content is written into a session's record or played as a turn, and the visible rows are
 * compared as plain text through inSight.
 */
import { expect, it } from 'vitest';
import { EnvelopeDialect } from '../../dev/computer/agent/dialect';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { isUncut } from './support/isUncut';
import { PHONE, TABLET } from './support/phone';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';
import { onTranscript, userRecord } from './support/transcriptList';

const stage = await openStage({ seed: 20 });
const { computer, command } = stage.local;
// Comes before the first turn is played, so the setting already holds when that turn is shown. The
// session in turn is started before the command that fills it.
await command('setting groupToolCalls true');
const first = await computer.startSession();
await command('turn');
const screen = await openSession(stage, first);
const { page, text, button, play } = screen;
const { list, inSight } = onTranscript(page);
// Reading and writing the clipboard from a page needs leave from the browser, and both happen in
// the copying tests.
await screen.context.grantPermissions(['clipboard-read', 'clipboard-write']);
const clipboard = () => page.evaluate(() => navigator.clipboard.readText());

const pictures = (name: string) => screen.pictures(`transcript-${name}`);

it('folds a finished turn, opens it, and copies all that was said in it', async () => {
    const worked = button(/^Worked \d+s$/);
    await worked.waitFor();
    expect(await text('The test has no server to talk to.').count()).toBe(0);
    await pictures('folded');

    await worked.click();
    await text('The test has no server to talk to.').waitFor();
    await pictures('open');
    await page.setViewportSize(TABLET);
    await pictures('tablet');
    // Back to the phone size, since a later test compares a position with the phone's width.
    await page.setViewportSize(PHONE);
    await button('Hide').click();
    await text('The test has no server to talk to.').waitFor({ state: 'hidden' });

    await button('Copy').click();
    await button('Copied').waitFor();
    // The turn is folded again when it is copied, yet the hidden sentence comes first, then an
    // empty line and the answer. Copying thus takes the words of the whole turn and not just what
    // is in sight.
    expect(await clipboard()).toMatch(/^The test has no server to talk to\.\n\nThe login test needs/);
    await button('Copy').waitFor();
});

it('sends an offered answer', async () => {
    await button('Skip the test').click();
    await expect.poll(async () => (await receivedBy(first)).at(-1)?.text).toBe('Skip the test');
});

it('leaves a turn open that ran before the eyes of the person, until the app goes to the background', async () => {
    const session = await computer.startSession();
    await screen.show(session);
    await session.record.append([userRecord('Look again')]);
    await session.play(async (turn) => {
        await turn.say('I am looking.');
        await turn.use(finishedTool('Grep', { pattern: 'login' }, 'src/login.ts'));
        await turn.say('Found it.');
        // Holds the turn open until its last words are on the screen. Without these waits it could
        // end before anyone saw it run, and it would then be no test of a turn that was watched.
        await text('Found it.').waitFor();
        await button('Stop').waitFor();
    });
    // An open turn has "Hide" above its last answer, whereas a folded one has a row that begins
    // with "Worked".
    const showsTurn = () => expect.poll(async () => (await inSight()).slice(-2)).toEqual(['Hide', 'Found it.']);
    await showsTurn();

    await text(/login/).first().click();
    await page.waitForURL('**/message/**');
    await page.goBack();
    await list.waitFor();
    // What changed while the other screen was in front is listed a moment later.
    await page.waitForTimeout(300);
    await showsTurn();

    // Going to the background and coming back is what folds the turn. Leaving for the page of a
    // message and returning, as above, did not.
    await play('setAppState', 'background');
    await play('setAppState', 'active');
    await expect
        .poll(async () => (await inSight()).slice(-3))
        .toEqual(['Look again', expect.stringMatching(/^Worked/), 'Found it.']);
});

it('shows commands as chips without their markup, and others at the left', async () => {
    const session = await computer.startSession();
    await command('command-echoes');
    await command('participant');
    await session.tell({ type: 'switch', mode: 'local' });
    await session.record.updateState((state) => {
        state.controlledByUser = true;
    });
    await screen.show(session);
    // A row is compared as its joined text, so the parts of one row run together: "only the
    // login/review" is the message followed by its chip, and "All tests passSent as goal" is a
    // text with its label.
    await expect
        .poll(inSight)
        .toEqual([
            '/compact',
            'Compacted the conversation',
            'only the login/review',
            'All tests passSent as goal',
            '!ls',
            expect.stringMatching(/^cart\.ts\ntotals_/),
            '!touch notes.md && git add .',
            '!cat cart',
            'cat: cart: No such file or directory',
            'Grace OkaforCould you check the logout too?',
            'Switched to local mode',
            'Permissions shown in terminal only. Reset or send a message to control from app.',
        ]);
    // A left edge under 40 pixels puts the message of another person on the left side.
    expect((await text('Could you check the logout too?').boundingBox())?.x).toBeLessThan(40);
    expect(await isUncut(text(/^cart\.ts/))).toBe(true);
    await pictures('commands');
});

it('offers to copy a message on which a finger rests', async () => {
    // This bubble belongs to the session that the test before left on the screen, so the two have
    // to run in this order.
    const bubble = (await text('only the login').boundingBox())!;
    // A short press comes first to show that it opens no menu. Below, the button is held down
    // until the menu appears, and then let go.
    await page.mouse.click(bubble.x + 10, bubble.y + 10);
    expect(await button('Copy').count()).toBe(0);

    await page.mouse.down();
    await button('Copy').waitFor();
    await page.mouse.up();
    await pictures('copy-menu');
    const endOfMenu = async () => {
        const menu = (await button('Copy').boundingBox())!;
        return [Math.round(menu.x + menu.width), menu.y + menu.height < bubble.y];
    };
    // The menu must end 16 pixels from the right edge and lie wholly above the bubble. Polling
    // allows for a menu that has not come to rest yet.
    await expect.poll(endOfMenu).toEqual([PHONE.width - 16, true]);
    await button('Copy').click();
    // The row reads "only the login/review", but the copy has the command in front again, as a
    // person would type it.
    await expect.poll(clipboard).toBe('/review only the login');
    expect(await button('Copy').count()).toBe(0);
});

it('tells what has become of a message that the agent has not taken', async () => {
    await command('machine kez');
    const session = await computer.startSession({ harness: 'kez' });
    // The agent is connected, but takes no messages.
    session.running = false;
    await screen.show(session);
    await screen.send('/compact');
    await list.getByText('Sending…').waitFor();
    await text('/compact').waitFor();

    // Now the agent counts as busy, so a second message gets a different note from the first.
    session.record.setActivity(true, true);
    await button('Stop').waitFor();
    await screen.send('Then the logout');
    await text('Sends after this turn').waitFor();

    // The oldest record is the first message sent, and its id ties the refusal to that message.
    // Its note changes to the reason, so no row says "Sending…" any more.
    const [oldest] = await session.record.readTranscript();
    const refusal = { t: 'user-message-rejected', ref: oldest?.message.id, reason: 'Queue is full' };
    await session.record.append([new EnvelopeDialect({ pace: computer.pace }).envelope(refusal)]);
    await text('Not sent: Queue is full').waitFor();
    expect(await list.getByText('Sending…').count()).toBe(0);
    await pictures('states');
    // Covers what has gone wrong on this screen so far. It has to stand before the next test,
    // which makes the page throw on purpose.
    expect(screen.errors).toEqual([]);
});

it('a message that cannot be drawn costs only its own row', async () => {
    const session = await computer.startSession();
    // No record is known that breaks a view, so the page itself is made to fail at this one.
    await page.evaluate(() => {
        const { trimStart } = String.prototype;
        String.prototype.trimStart = function (this: string) {
            if (String(this) === 'Stumble') throw new Error('Stumbled');
            return trimStart.call(this);
        };
    });
    await session.record.append(['Before', 'Stumble', 'After'].map(userRecord));
    await screen.show(session);
    await expect.poll(inSight).toEqual(['Before', 'This message cannot be shown', 'After']);
});
