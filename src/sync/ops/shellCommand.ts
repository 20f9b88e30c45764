/** Names, as `quoteShellPath` writes them. */
const NAMES = /"((?:[^"\\]|\\.)*)"/gs;
const plain = (quoted: string) => quoted.replace(/\\(.)/gs, '$1');
/**
 * The shell of Windows, or a program there, takes these signs for more than a part of the name, also within quotes. The
 * last ones mean nothing to `cmd`, but a computer may have another shell, which would run what stands behind them.
 */
const MISREAD = /["%\p{Cc}]|\\$|\$\(|[`“”„]/u;
/** One of the commands that are joined by "&&" and "||". */
const KNOWN = /^\s*(?:(?:git|echo) [^"'`$%&;<\n]*)?$/;
/** That shell looks for each program in the current folder first, and a project may have a "git.cmd" of its own. */
const INSTALLED_ONLY = 'set NoDefaultCurrentDirectoryInExePath=1&& ';

/**
 * The command as the computer's shell gets it. On Windows that shell has `git` and `echo` alone: null for any other
 * command, and for one with a name that would be misread.
 */
export function commandFor(isOnWindows: boolean, command: string): string | null {
    if (!isOnWindows) return command;
    const words = command.replace(NAMES, '').split(/&&|[|()]/);
    const names = Array.from(command.matchAll(NAMES), ([, quoted]) => plain(quoted!));
    if (!words.every((each) => KNOWN.test(each)) || names.some((name) => MISREAD.test(name))) return null;
    return INSTALLED_ONLY + command.replace(NAMES, (_, quoted: string) => `"${plain(quoted)}"`);
}
