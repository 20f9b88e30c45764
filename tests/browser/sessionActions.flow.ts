/*
 * Exercises what a user can do to a session from the list, its own page or the tablet's sidebar:
 * fork, duplicate, resume, archive and copy its metadata. Most steps go through the menu that
 * opens when a row is held, and the outcome is checked on the simulated computer as well as on the
 * page. One signed-in phone serves every test, and sessions made by one test remain for the next.
 * A test therefore returns to the list at its end and puts the screen size and settings back.
 */
import { existsSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { createWorktree } from '../../dev/computer/scratch/worktree';
import type { Session } from '../../dev/computer/session';
import { delay } from '../../src/utils/async/time';
import { answer, hold as holdRow, swipeAway } from './support/controls';
import { PHONE, TABLET } from './support/phone';
import { pickFromLibrary, png } from './support/sentPictures';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 4 });
const phone = await openSignedIn();

/**
 * The name must match exactly, as "Archive" would otherwise also match longer names such as
 * "Archive Session".
 */
const press = (name: string) => phone.page.getByRole('button', { name, exact: true }).click();
// Touching a row prepares its session's screen, which is invisible and has the same title.
const row = (title: string) => phone.page.getByText(title, { exact: true }).filter({ visible: true });

async function hold(title: string): Promise<void> {
    await holdRow(phone.page, row(title));
    // The lists may have moved under the finger.
    await phone.page.getByRole('alertdialog', { name: title, exact: true }).waitFor();
}

async function choose(title: string, action: string): Promise<void> {
    await hold(title);
    await press(action);
}

/** Returns the session whose screen has opened. The browser then goes back to the list. */
async function openedSession(): Promise<Session> {
    // The last segment of the address is the session's id. It has to be read before going back,
    // since the list's address no longer holds it.
    await phone.page.waitForURL(/\/session\/[^/]+$/);
    const session = local.computer.sessions.get(phone.page.url().split('/').at(-1)!);
    await phone.page.goBack();
    await phone.page.waitForURL(`${app.url}/`);
    return session!;
}

/**
 * Counts the user's records in the stored transcript, which shows how far back a copy reaches.
 */
const promptsOf = async (session: Session) =>
    (await session.record.readTranscript()).filter(({ record }) => record.role === 'user').length;

it('goes on with a session: the same, its copy, or a copy up to a turn', async () => {
    await local.command('rewind 5');
    const original = await local.computer.session();

    await choose('5 rewind points', 'Fork session');
    const fork = await openedSession();
    // A fork is a separate session that carries all five prompts.
    expect([fork === original, await promptsOf(fork)]).toEqual([false, 5]);

    await choose('5 rewind points', 'Duplicate from message…');
    const duplicate = phone.page.getByRole('button', { name: 'Duplicate', exact: true });
    const points = phone.page.getByRole('radio');
    await points.first().waitFor();
    // The turns are offered newest first, so wish 5 heads the list of five.
    expect([await points.count(), await points.first().textContent()]).toEqual([
        5,
        expect.stringMatching(/^Wish number 5/),
    ]);
    // Nothing is chosen beforehand, and the copy cannot be made until a turn is picked.
    expect(await duplicate.isDisabled()).toBe(true);
    await points.filter({ hasText: 'Wish number 3' }).click();
    await duplicate.click();
    // The chosen turn belongs to the copy: picking wish 3 out of 5 leaves prompts 1, 2 and 3.
    expect(await promptsOf(await openedSession())).toBe(3);

    // The copies were made after the original, so it is chosen again before the next command.
    local.computer.choose(original);
    await local.command('resume new');
    const screen = onSessionScreen(phone);
    await screen.show(original);
    const { field } = screen;
    await pickFromLibrary(screen, png('cat.png', 60));
    await field.fill('And then');
    await press('Resume Session');
    // Resuming opens a session under a new id here, and the unsent words and the picture must move
    // along with the user.
    await phone.page.waitForURL((url) => !url.href.includes(original.id));
    await expect.poll(() => field.inputValue()).toBe('And then');
    // The picture was picked as cat.png and is listed as cat.jpg. The screen left behind may still
    // be in the page, hence the filter for what is visible.
    await screen.button('Delete cat.jpg').filter({ visible: true }).waitFor();
    await phone.page.goBack();
    await phone.page.waitForURL(`**/${original.id}`);
    // The draft has been moved and not copied: the old session's field is empty.
    await expect.poll(() => field.inputValue()).toBe('');
    await phone.page.goBack();
    expect(phone.errors).toEqual([]);
});

it('does not call back who has gone elsewhere while a copy was made', async () => {
    await local.computer.startSession({ title: 'Elsewhere' });
    await row('Elsewhere').waitFor();
    // Launches are held back, so the copy stays unfinished while the user opens another session.
    const release = local.computer.launches.hold();
    await choose('5 rewind points', 'Fork session');
    await row('Elsewhere').click();
    await phone.page.waitForURL(/\/session\//);
    const elsewhere = phone.page.url();
    // The number is taken before the release, so one more session means that the copy now exists.
    const { size } = local.computer.sessions;
    release();
    await expect.poll(() => local.computer.sessions.size).toBe(size + 1);
    // Longer than the phone takes to hear of the copy.
    await phone.page.waitForTimeout(1_500);
    expect(phone.page.url()).toBe(elsewhere);
    await phone.page.goBack();
});

it('puts a session away, with its worktree when the user agrees, and back when nobody can do it', async () => {
    const { scratch } = local.computer;
    const start = async (title: string, path = 'app') => {
        const session = await local.computer.startSession({ title, path });
        await row(title).waitFor();
        return session;
    };
    const folder = await createWorktree(scratch, scratch.inside('app'), 'spare');
    await start('In a worktree', folder);
    await choose('In a worktree', 'Archive');
    // The question names the worktree's folder and says that nothing uncommitted would be lost.
    await phone.page.getByText(/^spare\s+The worktree has no uncommitted changes/).waitFor();
    await phone.pictures('worktree-question');
    await press('Delete Worktree');
    await row('In a worktree').waitFor({ state: 'detached' });
    // The row can leave the list before the folder is off the disk, so the folder is polled for.
    await expect.poll(() => existsSync(folder)).toBe(false);

    const busy = await start('At work');
    // The tool call asks for permission and nobody answers, so the agent is still at work when it
    // is archived. That is what brings up the question.
    await busy.begin(async (turn) => {
        await turn.use(busy.toolbox.run('git log -1', 'See the last commit'), { ask: true });
    });
    await phone.page.getByRole('button', { name: /^At work.*permission required/ }).waitFor();
    await choose('At work', 'Archive');
    await phone.page.getByText(/^At work\s+Are you sure/).waitFor();
    await phone.pictures('archive-question');
    await answer(phone.page, 'Archive');
    await row('At work').waitFor({ state: 'detached' });

    const plain = await start('Stays');
    // Both ways to archive are made to fail: the agent refuses the call to end, and the relay
    // answers the request with an error. The second fault is used up after one time, the first
    // lasts until endDeafness() is called.
    const endDeafness = local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'notOk' });
    local.relay.faults.set({ kind: 'status', at: 'POST /v1/sessions/{id}/archive', status: 500, times: 1 });
    await choose('Stays', 'Archive');
    await phone.page.getByText('Server error: 500').waitFor();
    endDeafness();
    await press('OK');
    // With both faults gone the same choice succeeds, so the failed attempt has not left the row
    // stuck.
    await choose('Stays', 'Archive');
    await row('Stays').waitFor({ state: 'detached' });
    await expect.poll(() => plain.running).toBe(false);
});

// The number delays the revival. With 3000 milliseconds Archive is pressed while the session is
// still being resumed, with 0 after it has been.
it.each([
    ['is being resumed', 3_000, PHONE],
    ['was resumed', 0, PHONE],
    ['is being resumed on a tablet', 3_000, TABLET],
])(
    '"Archive" on the page of a session that %s from there leads back to the list',
    async (state, milliseconds, size) => {
        const { page } = phone;
        await page.setViewportSize(size);
        await local.command('resume same');
        const title = `This ${state}`;
        const session = await local.computer.startSession({ title });
        const screen = onSessionScreen(phone);
        await screen.show(session);
        await session.end('user');
        // The real method is bound before the spy replaces it. Looked up later, it would be the
        // spy itself, and the binding keeps its session as this.
        const revive = session.revive.bind(session);
        vi.spyOn(session, 'revive').mockImplementationOnce(() => delay(milliseconds).then(revive));
        const pressVisible = (name: string | RegExp) => screen.button(name).filter({ visible: true }).click();
        const showDetails = () =>
            size === TABLET ? page.getByRole('heading', { name: title }).click() : pressVisible('Details');
        await showDetails();
        await pressVisible(/^Resume Session/);
        // A finished resume leads back to the session's page, so the details have to be opened
        // once more. During a slow one they are still open.
        if (milliseconds === 0) {
            await page.waitForURL(`**/${session.id}`);
            await showDetails();
        }
        await pressVisible(/^Archive Session/);
        await page.waitForURL(`${app.url}/`);
        await expect.poll(() => session.running).toBe(false);
        await page.setViewportSize(PHONE);
    },
);

it('the rows of a page stand still while its session is being archived', async () => {
    const session = await local.computer.startSession({ title: 'Ends slowly' });
    const screen = onSessionScreen(phone);
    await screen.show(session);
    await screen.button('Details').click();
    const archive = screen.button(/^Archive Session/);
    await archive.waitFor();
    // The row's distance from the top of the screen shows whether anything above it has appeared
    // or gone.
    const top = async () => (await archive.boundingBox())!.y;
    const before = await top();
    // The agent ends, and its computer does not say so.
    const endSilence = local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'never' });
    await archive.click();
    // The page learns that the agent is offline while its own call is still waiting for an answer.
    // This is the moment at which a Resume row could slip in and push Archive away from under the
    // finger.
    await session.end('user');
    await phone.page.getByText('offline', { exact: true }).waitFor();
    await phone.pictures('archiving');
    // No Resume row has appeared, and Archive is exactly where it was.
    expect([await screen.button(/^Resume Session/).count(), await top()]).toEqual([0, before]);
    endSilence();
    await phone.page.waitForURL(`${app.url}/`);
});

it('a small row in the sidebar shows that its agent is being stopped, and one whose agent has died is archived', async () => {
    const { page } = phone;
    await page.setViewportSize(TABLET);
    // The small rows under test belong to the grouping by project. The setting is put back at the
    // end for the tests after this one.
    await local.command('setting sessionListGrouping project');
    await local.computer.startSession({ title: 'Stops slowly', path: 'app' });
    await row('Stops slowly').waitFor();
    // The agent refuses to end four times, which draws the stopping out long enough for the
    // progress bar to be seen.
    local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'notOk', times: 4 });
    await swipeAway(page, row('Stops slowly'));
    await press('Archive Session');
    await page.getByRole('progressbar').filter({ visible: true }).waitFor();
    await row('Stops slowly').waitFor({ state: 'detached' });

    await local.command('machine kez');
    const dead = await local.computer.startSession({ title: 'Has died', path: 'app', harness: 'kez' });
    await row('Has died').waitFor();
    // This agent can no longer answer a call to end. The row must go all the same, and the
    // session's own record has to say "archived", so that it is not merely hidden on this device.
    dead.die();
    await swipeAway(page, row('Has died'));
    await press('Archive Session');
    await row('Has died').waitFor({ state: 'detached' });
    await expect.poll(async () => (await dead.record.metadata()).lifecycleState).toBe('archived');
    await local.command('setting sessionListGrouping machine');
    await page.setViewportSize(PHONE);
});

it('offers all that an ended session allows, and to who looks for a fault what the app knows of it', async () => {
    await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    // The setting is written straight into storage, and the reload makes the app start with it. It
    // adds the entry with the client logs to the menu.
    await phone.page.evaluate(() => localStorage.setItem('account/local-settings', 's{"devModeEnabled":true}'));
    await phone.page.reload();
    // An ended session is not in the list at first, hence the press of "Show archived".
    await local.computer.startSession({ title: 'Over', active: false, createdAt: Date.now() - 60_000 });
    await press('Show archived');
    await hold('Over');
    const entries = phone.page.getByRole('alertdialog').getByRole('button');
    // allTextContents() does not wait, so the first entry has to be there before the texts are
    // read.
    await entries.first().waitFor();
    // The comparison covers the order of the entries too, and fails on any that is added or
    // missing.
    expect(await entries.allTextContents()).toEqual([
        ...['Details', 'Resume Session', 'Fork session', 'Duplicate from message…'],
        ...['Copy session metadata', 'Copy session metadata & Client Logs', 'Archive', 'Cancel'],
    ]);
    await phone.picture('session-menu');
    // Logged just before the copy, so that a known line can be looked for in the copied logs.
    await phone.page.evaluate(() => console.warn('Something odd'));
    await press('Copy session metadata & Client Logs');
    await phone.page.getByText('Session metadata copied to clipboard').waitFor();
    const copied = await phone.page.evaluate(() => navigator.clipboard.readText());
    // The metadata must be JSON indented by two spaces, followed by the number of log entries. The
    // s flag lets the dot run across its lines.
    expect(copied).toMatch(/^=== Session Metadata ===\n\{\n {2}".*\n\}\n\n=== Client Logs \(\d+ entries\) ===\n/s);
    expect(copied).toContain('[warn] Something odd');
});
