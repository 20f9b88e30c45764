/** A name is no pattern, is written as it is, and begins at the folder in which git was asked. A move is told as one. */
const SETTINGS =
    '--literal-pathspecs -c core.quotepath=false -c status.relativePaths=true -c status.renames=true -c diff.renames=true';

/** A patch without colours and foreign programs, and with "a/" and "b/". */
const OPTIONS: Partial<Record<string, string>> = {
    diff: '--no-color --no-ext-diff --submodule=short --src-prefix=a/ --dst-prefix=b/',
};

/**
 * Begins every git command of the app: its output then reads the same, whatever the user of that computer has set for
 * the own terminal.
 */
export function gitCommand(name: string, words: string): string {
    return ['git', SETTINGS, name, OPTIONS[name], words].filter(Boolean).join(' ');
}
