/*
 * Checks which folder and agent a new session gets when it is begun from "+" at a worktree in the
 * sidebar. The usual path is workIn, which makes a worktree with a session in it, then
 * pressPlusAt, which selects it in the form, then expectStartIn, which sends a message and
 * compares the folder of the session that results. All tests share one page, one repository and
 * the session maps of two computers, so worktree names must be unique and counts are taken
 * relative to the moment. The last test looks only at the sidebar itself.
 */
import { realpathSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { Computer } from '../../dev/computer/computer';
import { createWorktree } from '../../dev/computer/scratch/worktree';
import { decide } from './support/controls';
import { TABLET } from './support/phone';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

// A tablet shows the sidebar beside the form. There, "+" at a worktree selects this worktree in the open form.
const { local, openSignedIn } = await openStage();
const { computer, testAccount } = local;
const { scratch } = computer;
await local.command('setting sessionListGrouping project');
// A second way to the same repository: a path below linked and one below app lead to the same
// files.
symlinkSync(scratch.inside('app'), join(scratch.home, 'linked'));

/** Another computer with the same folders. */
const second = Object.assign(await Computer.start({ relay: local.relay, tempo: 0 }), { scratch });
await second.join(testAccount!.account, testAccount!.keys);
afterAll(() => second.leave());

/** Starts a session in a new worktree. `pathOf` gives the path by which the session names its folder. */
async function workIn(name: string, pathOf = (folder: string) => folder, on = computer): Promise<string> {
    const folder = await createWorktree(scratch, scratch.inside('app'), name);
    await on.startSession({ path: folder, title: `At ${name}`, metadata: { path: pathOf(folder) } });
    return folder;
}
// One worktree must exist before the page opens, since several tests press "+" at it first.
await workIn('first-look');
const phone = onSessionScreen(await openSignedIn('/new', { size: TABLET }));
const { page, button } = phone;
const panel = page.getByTestId('new-session-panel').filter({ visible: true });

/** Returns once the form has the list of worktrees for that repository. */
async function pressPlusAt(name: string): Promise<void> {
    const heading = page.getByText(name, { exact: true }).first();
    // Climbs from the heading to the nearest ancestor that holds a button. On this reversed axis
    // [1] means the closest one, so a button of a neighbouring group is not taken.
    const plus = heading.locator('xpath=ancestor::*[.//*[@role="button"]][1]').getByRole('button');
    await decide(plus);
    await page.waitForTimeout(1_000);
    await panel.getByText(name, { exact: true }).waitFor();
}

async function expectStartIn(folder: string, on = computer): Promise<void> {
    // Taken before sending, because the sessions of earlier tests are still in the map.
    const count = on.sessions.size;
    await page.getByPlaceholder(/^Ask /).fill(`Go on in ${folder}`);
    await button('Send').click();
    await expect.poll(() => on.sessions.size).toBe(count + 1);
    // A map keeps the order of insertion, so the last value is the new session. Both paths are
    // resolved first, as one of them may lead through the link.
    expect(realpathSync([...on.sessions.values()].at(-1)!.path)).toBe(realpathSync(folder));
    await page.waitForURL('**/session/*');
}

it.each([
    ['is newer than the list', 'new-river', undefined, computer],
    ['is on another computer', 'other-cloud', undefined, second],
    ['was reached through a link', 'linked-star', (path: string) => path.replace('/app/', '/linked/'), computer],
    ['has its session in a folder inside', 'deep-forest', (path: string) => `${path}/src`, computer],
])('"+" at a worktree that %s starts there', async (_, name, pathOf, on) => {
    // Gives the form its list of worktrees before the next one is made, so that the second press
    // names a worktree which that list does not have yet.
    await pressPlusAt('first-look');
    const folder = await workIn(name, pathOf, on);
    await pressPlusAt(name);
    await phone.picture(`worktrees-${name}`);
    await expectStartIn(folder, on);
});

it('the picker takes no choice that the list has just moved under the finger', async () => {
    await pressPlusAt('first-look');
    await workIn('late-canyon');
    await panel.getByText('first-look', { exact: true }).click();
    const popup = page.getByTestId('new-session-popup');
    // Runs inside the page to be quick enough: it looks once per frame and clicks in the same step
    // in which the late row is found. A click sent from the test would come too late to hit the
    // moment of the move.
    await popup.evaluate(async (element) => {
        const named = (name: string) =>
            [...element.querySelectorAll<HTMLElement>('[role=radio]')].find((row) => row.textContent?.includes(name));
        while (!named('late-canyon')) await new Promise(requestAnimationFrame);
        named('new worktree')!.click();
    });
    await page.waitForTimeout(200);
    // The early click must have changed nothing. A later, deliberate one on the same row is then
    // accepted, so the row is not simply dead.
    expect(await panel.getByText('first-look', { exact: true }).count()).toBe(1);
    await decide(popup.getByRole('radio', { name: 'new worktree' }));
    await panel.getByText('new worktree', { exact: true }).waitFor();
});

// The third column says whether Kez announces support for worktrees. It also enters the folder
// name: kez-garden for true, kez-garden-2 for false, as both rows use the same repository.
it.each([
    ['claude', 'claude code', true],
    ['kez', 'jorvi', true],
    ['kez', 'jorvi', false],
])('where Kez has worked too, "+" at a worktree starts %s there', async (harness, label, worktrees) => {
    // The rows share the computer, so the machine is added only once, while its capability is set
    // anew for each row.
    if (!computer.machines.has('kez')) await local.command('machine kez');
    await computer.machines.get('kez')!.updateMetadata(({ capabilities }) => {
        Object.assign(capabilities!, { worktrees });
    });
    await computer.startSession({ harness: 'kez', path: 'app' });
    const folder = await workIn(`${harness}-garden${worktrees ? '' : '-2'}`);
    await pressPlusAt(basename(folder));
    await button(/^Agent: /).click();
    await decide(page.getByTestId('new-session-popup').getByRole('radio', { name: label }));
    await page.waitForTimeout(1_000);
    await phone.picture(`worktrees-beside-kez-${harness}`);
    await expectStartIn(folder);
    expect([...computer.sessions.values()].at(-1)!.harness).toBe(harness);
});

it('a long word in the name of a session leaves the mark in sight that its agent waits', async () => {
    const session = await computer.startSession({ title: 'Rechnungslauf_December_final_v2_reallyfinal_und_letzte' });
    await session.begin(async (turn) => {
        await turn.use(session.toolbox.run('git fetch', 'Get the newest commits'), { ask: true });
    });
    const row = page.getByRole('button', { name: /^Rechnungslauf/ });
    const mark = row.getByRole('img');
    await mark.waitFor();
    const [card, dot] = [await row.boundingBox(), await mark.boundingBox()];
    // Compares right edges. With a card from 10 to 310, a mark 12 wide has to begin left of 298; a
    // title that does not shrink would push it out.
    expect(dot!.x + dot!.width).toBeLessThan(card!.x + card!.width);
});
