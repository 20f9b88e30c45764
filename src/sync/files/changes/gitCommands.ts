import { quoteShellPath } from '@/utils/paths/quoteShellPath';

/** Or "[id].tsx" would be a pattern that "i.tsx" fits too. */
const GIT = 'git --literal-pathspecs -c core.quotepath=false';

export function buildGitDiffCommand(path: string, { contextLines }: { contextLines?: number } = {}): string {
    const context = contextLines === undefined ? '' : ` -U${contextLines}`;
    return `${GIT} diff HEAD --no-ext-diff${context} -- ${quoteShellPath(path)}`;
}

/** Without "./" git would look from the top of the repository, not from the session's folder. */
export function buildGitShowBase64Command(path: string): string {
    return `${GIT} show HEAD:./${quoteShellPath(path)} | base64`;
}
