/*
 * Opens the changes screen of sessions on the phone stage and checks that long diffs, pictures and
 * unchanged lines unfold when pressed. Each test prepares a repository on disk, starts a session
 * in it and opens that session's address.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createCleanRepository } from '../../dev/computer/scratch/repository';
import { createReviewRepository } from '../../dev/computer/scratch/reviewRepositories';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();
const repository = await createReviewRepository(local.computer.scratch, 'on-the-phone');
repository.write({ 'src/icon.png': '<svg xmlns="http://www.w3.org/2000/svg"/>' });

test.each(['claude', 'kez'] as const)('the changes of a %s session open as diffs and pictures', async (harness) => {
    // The session works in a folder inside the repository, yet a.txt is asked for by its path from
    // the address.
    const { id } = await local.computer.startSession({ path: join(repository.path, 'src'), harness });
    const phone = await startSignedIn(`/session/${id}/changes?file=a.txt`);
    await phone.shows('distant.ts', '2412 changed lines');
    await phone.press('a.txt');
    await phone.shows('nine');
    await phone.press('icon.png');
    await phone.shows('Before', 'After', 'Binary file not shown');
    await phone.press('2412 changed lines — tap to expand');
    await phone.shows('Show 1613 more lines', 'step30');
});

test('the unchanged lines of a document come in', async () => {
    const planned = await createCleanRepository(local.computer.scratch, 'planned');
    // Writes 60 lines, numbered from 0, of which only 10 and 50 contain the given word. So the two
    // versions differ in two places far apart.
    const plan = (word: string) =>
        Array.from({ length: 60 }, (_, at) => `Step ${at} takes ${at % 40 === 10 ? word : 'five'} days.\n`).join('');
    await planned.commit('Plan', { 'plan.md': plan('two') });
    planned.write({ 'plan.md': plan('ten') });
    const { id } = await local.computer.startSession({ path: planned.path });
    const phone = await startSignedIn(`/session/${id}/changes`);
    await phone.press('plan.md');
    await phone.press('⤢ 33 unchanged');
    await phone.shows('Step 30 takes five days.');
    expect(phone.faults()).toEqual([]);
});
