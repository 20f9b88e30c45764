/*
 * Follows one changed repository through the list of files, the search and the view of a single
 * file. The phone stays the same, and open() moves it from one address to the next.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'vitest';
import { createDirtyRepository } from '../../dev/computer/scratch/repository';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('changed files are listed and searched, and a file shows its diff and its text', async () => {
    const repository = await createDirtyRepository(local.computer.scratch, 'on-the-phone');
    const { path } = repository;
    // Done before the session starts, so that the list has a deleted file to show.
    rmSync(join(path, 'README.md'));
    const { id } = await local.computer.startSession({ path });
    const phone = await startSignedIn(`/session/${id}/files`);
    await phone.shows('Staged Changes (2)', 'src • +1 -1', 'Deleted');
    await phone.type('Search files...', 'login');
    await phone.shows('Search Results', 'login.test.ts');

    // The address carries the path in base64, whose +, / and = must be escaped in a query.
    phone.open(`/session/${id}/file?path=${encodeURIComponent(btoa('src/a.txt'))}`);
    await phone.shows('+nine', '@@ -');
    phone.open(`/session/${id}/file?path=${encodeURIComponent(btoa('src/login.ts'))}&line=7&column=2`);
    await phone.shows('login.ts:7:2', 'Signs the user in');
    repository.write({ 'plan.md': `${'A long line.\tA tab.\r\n\r\n'.repeat(200)}The end.` });
    phone.open(`/session/${id}/file?path=${encodeURIComponent(btoa('plan.md'))}&line=300`);
    await phone.shows('plan.md:300', 'A long line.', 'The end.');
});
