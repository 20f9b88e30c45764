/*
 * Plays out the life of a session on its screen: starting, writing, stopping, resuming, losing the
 * relay or the computer, and being deleted. A simulated computer and relay act on one side, the
 * page on the other, and the tests compare what the agent received with what the page shows. They
 * share a single stage and a single page, so a test that changes the computer or the routes has to
 * undo that or leave it to a later step that does. Relay faults are cleared after each test, which
 * also fails if the page logged an unexpected error.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { Harness } from '@/constants/harnesses';
import { findUnnamed } from './support/screenReader';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage({ seed: 12 });
const { computer, relay, command } = stage.local;
const screen = await openSession(stage, await computer.startSession({ title: 'First' }));
const { page, field, button, text } = screen;

afterEach(() => {
    // The relay is shared, so a fault that is left on would break the next test as well.
    relay.faults.clear();
    // The app logs these errors when a relay fails, and when a computer has gone.
    const expected = /^Failed to load resource|^Failed to get git status/;
    // splice(0) empties the shared array while reading it, so an error is charged to the test
    // during which it was logged and not to the ones that follow.
    expect(screen.errors.splice(0).filter((error) => !expected.test(error))).toEqual([]);
});

/** Opens the session that a scene has started. */
async function showScene(scene: string) {
    // The command has to finish first: the session is then asked of the computer and opened on the
    // page, so callers get an object that matches what is on the screen.
    await command(scene);
    const session = await computer.session();
    await screen.show(session);
    return session;
}

it.each<Harness>(['claude', 'codex', 'agy', 'kez'])(
    'opens a session of %s, writes to it and stops it',
    async (harness) => {
        const title = `Work with ${harness}`;
        // The mode in which each agent works without asking.
        const permissionMode = { codex: 'yolo', kez: undefined }[harness as string] ?? 'bypassPermissions';
        const session = await computer.startSession({
            harness,
            title,
            metadata: harness === 'kez' ? {} : { permissionMode },
        });
        await page.goto(stage.app.url);
        await text(title).click();
        await page.getByRole('heading', { name: title }).waitFor();
        await text('No messages yet').waitFor();

        await screen.send(`Greet me, ${harness}`);
        await text(`Greet me, ${harness}`).waitFor();
        await text(`That is done: "Greet me, ${harness}".`).waitFor();
        expect(await receivedBy(session)).toMatchObject([{ text: `Greet me, ${harness}` }]);

        // The turn is kept as a promise because it stays open until it is stopped. Awaiting it
        // here would block the test before it could press Stop; awaiting it after the press shows
        // that the stop reached the agent.
        const working = session.play(async (turn) => {
            await turn.say('This takes long.');
            await turn.stay();
        });
        await text('This takes long.').waitFor();
        await button('Stop').click();
        await working;
        await button('Stop').waitFor({ state: 'detached' });
    },
);

it('shows for a moment that it stops, and asks an agent that works on only after a new message again', async () => {
    const session = await computer.startSession();
    await screen.show(session);
    // Not awaited for the same reason: this turn stays open until the real abort at the end of the
    // test.
    void session.play((turn) => turn.stay());
    // The spy swallows the abort, so the agent works on although the page has asked it to stop.
    // What the button does next is then the page's own doing.
    const abort = vi.spyOn(session, 'abort').mockImplementation(() => {});
    // A trial click waits until the button could be clicked but does not click it, so the
    // measurement below starts from a button that is ready.
    await button('Stop').click({ trial: true });
    // The time is taken inside the page, so the round trips between test and browser do not count
    // towards it.
    const spun = await button('Stop').evaluate(
        (stop: HTMLElement) =>
            new Promise<number>((resolve) => {
                const start = performance.now();
                // The observer must be in place before the click, or a quick change could be
                // missed. It resolves at the first change that leaves aria-busy at something other
                // than "true"; the change to "true" itself is passed over.
                new MutationObserver(() => {
                    if (stop.getAttribute('aria-busy') !== 'true') resolve(performance.now() - start);
                }).observe(stop, { attributeFilter: ['aria-busy'] });
                stop.click();
            }),
    );
    expect(spun).toBeGreaterThan(295);
    // One abort was asked for, and the button has gone even though the agent was never really
    // stopped.
    expect([abort.mock.calls.length, await button('Stop').count()]).toEqual([1, 0]);
    // Without this the session.abort() at the end would still hit the empty mock and the turn
    // would stay open.
    abort.mockRestore();

    await field.fill('Are you there?');
    // A second tap that was meant for "Send" must not stop the turn that the first tap has just begun.
    const takesSecondTap = await button('Send').evaluate(
        (send: HTMLElement) =>
            new Promise<boolean>((resolve) => {
                // Send and Stop are the same element with a changing label. The check runs at the
                // very change of the label, which is when a second tap would land: the promise
                // gives false if the button is disabled at that moment.
                new MutationObserver(() => {
                    if (send.ariaLabel === 'Stop') resolve(send.ariaDisabled !== 'true');
                }).observe(send, { attributeFilter: ['aria-label'] });
                send.click();
            }),
    );
    expect(takesSecondTap).toBe(false);
    // The lock has to be temporary: this waits until the new Stop button can be pressed.
    await button('Stop').click({ trial: true });
    session.abort();
});

it('marks new results only of a session that is not being looked at', async () => {
    const session = await computer.startSession({ title: 'Watched' });
    await page.goto(stage.app.url);
    // The row is limited to what is visible, and the mark may be either a label or plain text, so
    // both forms count.
    const row = page.getByRole('button').filter({ hasText: 'Watched', visible: true });
    const marks = row.getByLabel('new results').or(row.getByText('new results'));
    await text('Watched').click();
    await session.play(async (turn) => {
        await turn.say('Before your eyes.');
        // The turn may not end before the page has shown it as running, otherwise the wait for
        // Stop to vanish could pass before the page had noticed the turn at all.
        await button('Stop').waitFor();
    });
    await button('Stop').waitFor({ state: 'detached' });
    // The time of the result arrives last of all.
    const { lastMeaningfulMessageAt } = await session.record.metadata();
    // The page's local storage tells when the time of the result has reached the app. Counting the
    // marks earlier would find none simply because the result was not yet known.
    const kept = () => page.evaluate(() => JSON.stringify(localStorage));
    await expect.poll(kept).toContain(String(lastMeaningfulMessageAt));
    await button('Back').click();
    // count() below does not wait, so the session screen has to be gone and the list visible
    // before the marks are counted.
    await field.waitFor({ state: 'detached' });
    await text('Watched').waitFor();
    expect(await marks.count()).toBe(0);

    await text('Watched').click();
    await session.play(async (turn) => {
        await turn.say('Behind your back.');
        await button('Stop').waitFor();
        // Leaving happens inside the turn, after its message but before its end, so the turn
        // finishes while the list is in view.
        await button('Back').click();
        await page.getByPlaceholder('Type a message ...').waitFor({ state: 'detached' });
    });
    await marks.waitFor();
});

it('keeps the words for an agent that cannot be steered until it is stopped', async () => {
    const session = await showScene('no-steering');
    await button('Stop').waitFor();
    await field.fill('Wait!');
    await button('Send').click();
    session.abort();
    await text('online').waitFor();
    // The refused message is neither lost nor delivered: the words are still in the field and the
    // agent has received nothing. The second press of Send then delivers the same words.
    expect([await field.inputValue(), await receivedBy(session)]).toEqual(['Wait!', []]);
    await button('Send').click();
    await expect.poll(() => receivedBy(session)).toMatchObject([{ text: 'Wait!' }]);
});

it('sends a draft that the computer has begun', async () => {
    const session = await computer.startSession({ harness: 'kez' });
    await screen.show(session);
    await command('draft Rename the module');
    await expect.poll(() => field.inputValue()).toBe('Rename the module');
    await button('Send').click();
    await expect.poll(() => receivedBy(session)).toMatchObject([{ text: 'Rename the module' }]);
    // Sending must also clear the draft in the session's metadata, not just the field. A missing
    // draft and an empty one both count as cleared.
    await expect.poll(async () => (await session.record.metadata()).draft?.text ?? '').toBe('');
    expect(await field.inputValue()).toBe('');
});

it('takes a message for the answer to an open question', async () => {
    const session = await showScene('session question');
    await button('Stop').waitFor();
    await screen.send('Neither of them');
    // The state is read anew at each poll, because the status appears only after the message has
    // been handled. A session without completed requests gives an empty list, so polling goes on.
    const statuses = () =>
        Object.values(session.record.state.completedCommunications ?? {}).map(({ status }) => status);
    await expect.poll(statuses).toEqual(['cancelled']);
});

it.each<Harness>(['claude', 'codex'])('resumes an inactive session of %s', async (harness) => {
    const session = await computer.startSession({ harness, title: 'Ended' });
    await screen.show(session);
    await command('resume same');
    await text('This session is inactive.').waitFor();
    await button('Resume Session').click();
    await text('This session is inactive.').waitFor({ state: 'detached' });
    expect(session.running).toBe(true);
});

it('keeps the words for an agent that has ended for good', async () => {
    const session = await computer.startSession({ harness: 'agy' });
    await screen.show(session);
    // The agent is ended in a way that offers no way back, unlike the resumable sessions above.
    // Send therefore opens a dialog, and the words must survive it.
    await session.end('computer');
    await text('This session is inactive.').waitFor();
    await field.fill('Are you there?');
    await button('Send').click();
    await text(/^This session has ended/).waitFor();
    await screen.picture('session-ended');
    await button('OK').click();
    expect([await field.inputValue(), await receivedBy(session)]).toEqual(['Are you there?', []]);
});

it('tells how to resume from the terminal while the computer is away', async () => {
    // The test reads the clipboard back from within the page, which the browser allows only with
    // this permission.
    await screen.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    const session = await computer.startSession({ conversationId: 'c1' });
    await screen.show(session);
    computer.goOffline();
    try {
        await text('To resume it from the terminal:').waitFor();
        expect(await findUnnamed(page)).toEqual([]);
        await screen.picture('session-terminal');
        await button(/^Copy: /).click();
        // The label changes once the copy is made, so the clipboard is not read too early.
        await button(/^Copied: /).waitFor();
        const copied = await page.evaluate(() => navigator.clipboard.readText());
        // The path and the conversation id are quoted for the shell, and the two commands stand on
        // separate lines: first change the folder, then resume conversation c1.
        expect(copied).toBe(`cd '${session.path}'\njorvi claude --resume 'c1'`);
    } finally {
        // The computer is shared by the tests that follow, so it comes back online even if an
        // expectation above has failed.
        await computer.goOnline();
    }
});

it('waits for a session of which only a notification has told', async () => {
    // The fault is set before the session starts, so the list cannot tell the app about it. The
    // tapped notification is then its one source for the id.
    relay.faults.set({ kind: 'status', at: 'GET /v1/sessions', status: 503 });
    const session = await computer.startSession({ title: 'Just begun' });
    await screen.play('tapNotification', { sessionId: session.id }, 'begun');
    await page.waitForURL(`**/session/${session.id}`);
    // At least one request for the list must have failed before the next check, or the absence of
    // the "deleted" heading would prove nothing.
    await page.waitForResponse((response) => response.status() === 503);
    expect(await text('Session has been deleted').count()).toBe(0);
    await screen.picture('session-awaited');
    relay.faults.clear();
    await page.getByRole('heading', { name: 'Just begun' }).waitFor();
    // With the relay working again, an id that does not exist does lead to the "deleted" heading.
    // The two halves separate "not yet known" from "not there".
    await screen.play('tapNotification', { sessionId: 'never-was' }, 'never');
    await page.getByRole('heading', { name: 'Session has been deleted' }).waitFor();
});

it('says so when its session is deleted', async () => {
    const session = await showScene('turn');
    await button('Write one').waitFor();
    await field.fill('Too late');
    // The session is removed from the account while its screen is open and holds unsent words, so
    // the page has to notice this by itself.
    computer.account.sessions.remove(session.id);
    await page.getByRole('heading', { name: 'Session has been deleted' }).waitFor();
    await text('This session has been permanently removed').waitFor();
    await screen.picture('session-deleted');
    // Neither the composer nor the way to the details may remain once the session is gone.
    expect([await field.count(), await button('Details').count()]).toEqual([0, 0]);
    await button('Back').click();
    await page.waitForURL((url) => !url.pathname.endsWith(session.id));
});

it('warns of an old command line until the user has taken note', async () => {
    const session = await computer.startSession({ metadata: { version: '0.9.9' } });
    await screen.show(session);
    await button('CLI Update Required').click();
    await button('CLI Update Required').waitFor({ state: 'detached' });
    // Taking note counts for the version that was shown. Dismissed at 0.9.9, the warning comes
    // back at 0.9.10, which is newer by number although it sorts lower as text.
    await session.record.updateMetadata((metadata) => Object.assign(metadata, { version: '0.9.10' }));
    await button('CLI Update Required').waitFor();
});

it('looks through a history that shows nothing, five pages at a time', async () => {
    const session = await computer.startSession();
    const nothing = { role: 'agent' as const, content: { type: 'output', data: { type: 'system' } } };
    // The one visible message is written first and 1250 records that show nothing follow it.
    // Paging runs from the newest back, so it is reached last.
    const oldest = session.dialect.text(computer.pace.id(), 'Long ago');
    await session.record.append([...oldest, ...Array.from({ length: 1250 }, () => nothing)], { silent: true });
    await screen.show(session);
    await button('Load more').waitFor();
    await screen.picture('session-empty');
    // set() returns a function that lifts this fault, which lets the failed load be retried within
    // the same test.
    const mend = relay.faults.set({ kind: 'status', at: 'GET /v3/sessions/{id}/messages', status: 500 });
    await button('Load more').click();
    await button('Retry').waitFor();
    mend();
    await button('Retry').click();
    await expect
        .poll(async () => {
            // The number of presses is left open: each poll presses the button if it is there,
            // until the oldest message turns up exactly once.
            await screen.pressIfThere('Load more');
            return text('Long ago').count();
        })
        .toBe(1);
});

it('shows a session that is starting before it has come, and keeps what is typed meanwhile', async () => {
    await page.goto(stage.app.url);
    const microphone = button('Start a voice session on this computer').first();
    await microphone.waitFor();
    // The promise runs its executor at once, so arrive is the real resolver before anything calls
    // it. The empty function only gives the variable a value to begin with.
    let arrive = () => {};
    const arrived = new Promise<void>((resolve) => {
        arrive = resolve;
    });
    // Both ways in which the page could hear of the new session are closed: requests for the list
    // wait for arrive(), and the relay drops the update that announces it. The starting state
    // therefore lasts as long as the test needs.
    await page.route(/\/v1\/sessions(\?|$)/, (route) => arrived.then(() => route.continue()));
    relay.faults.set({ kind: 'updates', at: 'new-session', change: 'missing' });
    await microphone.click();
    await page.getByRole('heading', { name: 'New chat' }).waitFor();
    await text('Connecting to your computer…').waitFor();
    expect(await screen.play('isKeptAwake')).toBe(true);
    await screen.picture('session-starting');
    await field.fill('Early words');

    arrive();
    await text('No messages yet').waitFor();
    await expect.poll(() => screen.play('isKeptAwake')).toBe(false);
    // The reload shows that the early words were stored under the session that arrived and did not
    // merely stay in the open page.
    await page.reload();
    await expect.poll(() => field.inputValue()).toBe('Early words');
});

/** Starts a session that the relay leaves out of its list, and waits until the start has given up. */
async function failToStart(): Promise<void> {
    // Routes outlive the test that set them, so those left from before are removed first.
    await page.unrouteAll();
    await page.goto(stage.app.url);
    const microphone = button('Start a voice session on this computer').first();
    await microphone.waitFor();
    // Taken before the click, so the new session is the one left out. If a and b were known and c
    // is started, the relay lists a, b and c, and the page is given a and b.
    const known = new Set(computer.sessions.keys());
    await page.route(/\/v1\/sessions(\?|$)/, async (route) => {
        const response = await route.fetch();
        const listed: { sessions: { id: string }[] } = await response.json();
        await route.fulfill({ response, json: { sessions: listed.sessions.filter(({ id }) => known.has(id)) } });
    });
    relay.faults.set({ kind: 'updates', at: 'new-session', change: 'missing' });
    await microphone.click();
    await text(/this session has not finished syncing/).waitFor();
}

/** A session that was started by voice records as soon as it can. If the app ended then, its next start would say so. */
async function cancelRecording(): Promise<void> {
    await button('Cancel').click();
    await button('Cancel').waitFor({ state: 'detached' });
}

it('says that a starting session has not come, lets the phone sleep, and goes on with Retry', async () => {
    await failToStart();
    await expect.poll(() => screen.play('isKeptAwake')).toBe(false);
    await screen.picture('session-not-started');

    // Waiting for handlers that are still running ensures that none of them answers with the
    // shortened list after Retry has been pressed.
    await page.unrouteAll({ behavior: 'wait' });
    await button('Retry').click();
    await text('No messages yet').waitFor();
    await button('Retry').waitFor({ state: 'detached' });
    await cancelRecording();
});

it('keeps Retry above the composer when the session comes after its start has given up', async () => {
    await failToStart();
    await page.unrouteAll({ behavior: 'wait' });
    // Sending the app to the background and back brings the session in without a press of Retry.
    // The failed start is still unsettled, so its notice has to stay until Retry is pressed.
    await screen.play('setAppState', 'background');
    await screen.play('setAppState', 'active');
    await text('No messages yet').waitFor();
    await screen.picture('session-came-late');
    await button('Retry').click();
    await text(/this session has not finished syncing/).waitFor({ state: 'detached' });
    await cancelRecording();
});
