import { type ChildProcessByStdio, execFile, execFileSync, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Readable } from 'node:stream';

const isWindows = process.platform === 'win32';

/** Git for Windows brings a Unix shell, but not on the PATH. Undefined where there is none. */
function findUnixShell(): string | undefined {
    if (!isWindows) return 'sh';
    try {
        const programs = execFileSync('git', ['--exec-path'], { encoding: 'utf8', stdio: 'pipe' }).trim();
        const shell = resolve(programs, '../../../bin/sh.exe');
        return existsSync(shell) ? shell : undefined;
    } catch {
        return undefined;
    }
}
const unixShell = findUnixShell();
export const hasUnixShell = unixShell !== undefined;
/** Git's Unix shell on Windows would misread what the phone sends there. */
export const systemShell = isWindows || 'sh';

/** Starts a command, usually in the Unix shell, if there is one. */
export function startCommand(
    command: string,
    cwd: string,
    env: NodeJS.ProcessEnv,
    shell: string | true = unixShell ?? true,
): ChildProcessByStdio<null, Readable, Readable> {
    return spawn(command, {
        cwd,
        env,
        shell,
        // A group of its own, by which `endCommand` finds what the command has started. On Windows it would open a window.
        detached: !isWindows,
        stdio: ['ignore', 'pipe', 'pipe'],
    });
}

/** Ends a command and everything that it has started. */
export function endCommand(pid: number): void {
    if (isWindows) {
        execFile('taskkill', ['/pid', String(pid), '/t', '/f'], () => {});
        return;
    }
    try {
        process.kill(-pid, 'SIGKILL');
    } catch {
        // The command has just ended by itself.
    }
}
