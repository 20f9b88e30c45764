/** Git would otherwise lock the index to note what it has seen, and an agent's "git add" in that moment would fail. */
const ONLY_LOOKS = '--no-optional-locks -c diff.autoRefreshIndex=false';

/**
 * File names are taken literally, not as patterns. They are printed relative to the folder in which git runs, and
 * without escapes for letters beyond ASCII. A file that has moved is reported as renamed.
 */
const OUTPUT =
    '--literal-pathspecs -c core.quotepath=false -c status.relativePaths=true -c status.renames=true -c diff.renames=true';

/** A patch has no colours, is not made by another program, and begins its paths with "a/" and "b/". */
const OPTIONS: Partial<Record<string, string>> = {
    diff: '--no-color --no-ext-diff --submodule=short --src-prefix=a/ --dst-prefix=b/',
};

/**
 * Begins every git command of the app. The settings make the output read the same, whatever the user of that computer
 * has configured for their own terminal.
 */
export function gitCommand(name: string, words: string): string {
    return ['git', ONLY_LOOKS, OUTPUT, name, OPTIONS[name], words].filter(Boolean).join(' ');
}
