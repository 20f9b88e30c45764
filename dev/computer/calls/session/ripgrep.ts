import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import { runShell } from '../../scratch/shell';
import { sessionCall } from '../call';

/** The only search that clients ask for. It lists every file that git does not ignore, also in nested repositories. */
const params = z.object({ args: z.tuple([z.literal('--files'), z.literal('--follow')]) });
const LISTING = 'git ls-files -z --cached --others --exclude-standard';

/** `below` is empty or ends with a slash. */
function filesBelow(folder: string, below: string): string[] {
    return readdirSync(join(folder, below), { withFileTypes: true }).flatMap((entry) => {
        const name = below + entry.name;
        if (entry.isDirectory()) return entry.name === '.git' ? [] : filesBelow(folder, `${name}/`);
        return entry.isFile() ? [name] : [];
    });
}

export const ripgrep = sessionCall('ripgrep', params, async ({ computer, session }) => {
    const { success, stdout } = await runShell(computer.scratch, LISTING, session.path);
    const names = success ? stdout.split('\0').filter(Boolean) : [''];
    // Git lists a nested repository as a folder.
    const files = names.flatMap((name) => (/^$|\/$/.test(name) ? filesBelow(session.path, name) : [name]));
    return { success: true, stdout: files.map((file) => `${file}\n`).join('') };
});
