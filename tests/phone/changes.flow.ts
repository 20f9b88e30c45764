import { join } from 'node:path';
import { test } from 'vitest';
import { createReviewRepository } from '../../dev/computer/scratch/reviewRepositories';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();
const { path } = await createReviewRepository(local.computer.scratch, 'on-the-phone');

test.each(['claude', 'kez'] as const)('the changes of a %s session open as diffs and pictures', async (harness) => {
    const { id } = await local.computer.startSession({ path: join(path, 'src'), harness });
    const phone = await startSignedIn(`/session/${id}/changes?file=a.txt`);
    await phone.shows('distant.ts', '2412 changed lines');
    await phone.press('a.txt');
    await phone.shows('nine');
    await phone.press('icon.png');
    await phone.shows('Before', 'After');
    await phone.press('2412 changed lines — tap to expand');
    await phone.shows('Show 1613 more lines', 'step30');
});
