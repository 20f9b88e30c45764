import { z } from 'zod';
import { runShell } from '../../scratch/shell';
import { sessionCall } from '../call';

/** The only search that clients ask for. It lists every file that git does not ignore, also in nested repositories. */
const params = z.object({ args: z.tuple([z.literal('--files'), z.literal('--follow')]) });
const COMMAND = `if git rev-parse --git-dir >/dev/null 2>&1
then git ls-files -z --cached --others --exclude-standard | tr '\\0' '\\n' | while IFS= read -r name
    do case "$name" in
        */) find "$name" -name .git -prune -o -type f -print;;
        *) printf '%s\\n' "$name";;
    esac; done
else find . -name .git -prune -o -type f -print | cut -c3-
fi`;

export const ripgrep = sessionCall('ripgrep', params, async ({ computer, session }) => {
    const { success, stdout, stderr } = await runShell(computer.scratch, COMMAND, session.path);
    return success ? { success, stdout } : { success, stdout, error: stderr };
});
