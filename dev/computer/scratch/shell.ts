import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ScratchArea } from './scratchArea';
import { endCommand, hasUnixShell, startCommand, type systemShell } from './shellProcess';

export interface ShellAnswer {
    success: boolean;
    stdout: string;
    stderr: string;
    exitCode: number;
}

const DEFAULT_TIMEOUT_MS = 30_000;
const MOST_OUTPUT_BYTES = 32 * 1024 * 1024;
/** The folder of a program that stands in for git where there is none. */
const NO_GIT = 'no-git';
/** The exit codes that `timeout` and `sh` use. The app takes a negative one for "computer not reachable". */
const TIMED_OUT = 124;
const NOT_STARTED = 126;

/**
 * Git looks for repositories and for its user's configuration only inside the area. `GIT_CONFIG_GLOBAL` must not be
 * /dev/null: git replaces the file to which it writes a setting.
 */
export function scratchEnvironment(area: ScratchArea): NodeJS.ProcessEnv {
    return {
        NODE_ENV: process.env.NODE_ENV,
        PATH: process.env.PATH,
        HOME: area.home,
        TMPDIR: area.root,
        LANG: 'C.UTF-8',
        GIT_CONFIG_NOSYSTEM: '1',
        GIT_CEILING_DIRECTORIES: area.root,
        GIT_TERMINAL_PROMPT: '0',
        GIT_AUTHOR_NAME: 'Ada',
        GIT_AUTHOR_EMAIL: 'ada@computer.example',
        GIT_COMMITTER_NAME: 'Ada',
        GIT_COMMITTER_EMAIL: 'ada@computer.example',
    };
}

/** Its program says what a shell says without git. Written once, since commands run side by side. */
function hideGit(area: ScratchArea): void {
    const folder = join(area.root, NO_GIT);
    if (existsSync(folder)) return;
    mkdirSync(folder);
    writeFileSync(join(folder, 'git'), "#!/bin/sh\necho 'sh: git: not found' >&2\nexit 127\n", { mode: 0o755 });
}

/** Runs the command in a shell. A `cwd` outside the area fails before anything is started. */
export async function runShell(
    area: ScratchArea,
    command: string,
    cwd: string,
    timeoutMs = DEFAULT_TIMEOUT_MS,
    mostBytes = MOST_OUTPUT_BYTES,
    shell?: typeof systemShell,
): Promise<ShellAnswer> {
    const folder = area.inside(cwd);
    return new Promise((resolve) => {
        const lacksGit = (area.hidesGit || !area.hasGit) && hasUnixShell;
        if (lacksGit) hideGit(area);
        const script = lacksGit ? `PATH="$TMPDIR/${NO_GIT}:$PATH"\n${command}` : command;
        const child = startCommand(script, folder, scratchEnvironment(area), lacksGit ? undefined : shell);
        const stdout: Buffer[] = [];
        const stderr: Buffer[] = [];
        let bytes = 0;
        let ended: 'timeout' | 'too-much' | null = null;
        const end = (reason: 'timeout' | 'too-much') => {
            ended ??= reason;
            if (child.pid !== undefined) endCommand(child.pid);
        };
        const timer = setTimeout(() => end('timeout'), timeoutMs);
        const collect = (into: Buffer[]) => (chunk: Buffer) => {
            bytes += chunk.length;
            if (bytes > mostBytes) end('too-much');
            else into.push(chunk);
        };
        child.stdout.on('data', collect(stdout));
        child.stderr.on('data', collect(stderr));
        const answer = (exitCode: number, trailer = '') => {
            clearTimeout(timer);
            resolve({
                success: exitCode === 0,
                stdout: Buffer.concat(stdout).toString('utf8'),
                stderr: Buffer.concat(stderr).toString('utf8') + trailer,
                exitCode,
            });
        };
        child.on('error', (error) => answer(NOT_STARTED, error.message));
        child.on('close', (code, signal) => {
            if (ended === 'timeout') answer(TIMED_OUT, `Timed out after ${timeoutMs} ms`);
            else if (ended === 'too-much') answer(NOT_STARTED, 'Too much output');
            else answer(code ?? 1, signal ? `Ended by ${signal}` : '');
        });
    });
}
