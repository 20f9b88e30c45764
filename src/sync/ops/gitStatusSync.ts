import { InvalidateSync } from '@/utils/async/loops';
import { countNewFiles } from '@/utils/git/countNewFiles';
import { gitCommand } from '@/utils/git/gitCommand';
import type { GitStatus } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { parseGitStatusV2 } from './gitStatus';
import { NOT_REACHED, sessionBash } from './sessionFiles';
import { metadataOf } from './sessionMetadata';

const STATUS = countNewFiles(gitCommand('status', '--porcelain=v2 --branch --show-stash --untracked-files=all'));
const DEBOUNCE_MS = 300;
/** The exit code of git in a folder that belongs to no repository. */
export const NO_REPOSITORY = 128;

/**
 * Keeps a summary of each working copy in the store. Sessions that run on one computer in one folder share the summary
 * and its refresh.
 */
export class GitStatusSync {
    private readonly loops = new Map<string, InvalidateSync>();
    private readonly keys = new Map<string, string>();
    private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
    /** Folders in which a tool may have written since their last successful refresh. */
    private readonly written = new Set<string>();

    constructor(private readonly bash = sessionBash) {}

    getProjectKeyForSession(sessionId: string): string | null {
        return storage.getState().getSessionPathKey(sessionId);
    }

    /** The refresh loop of the session's folder. It does nothing as long as the session's folder is unknown. */
    getSync(sessionId: string): InvalidateSync {
        const key = this.getProjectKeyForSession(sessionId);
        if (!key) return new InvalidateSync(async () => {});
        if (this.keys.get(sessionId) !== key) this.stop(sessionId);
        this.keys.set(sessionId, key);
        let loop = this.loops.get(key);
        if (!loop) {
            loop = new InvalidateSync(() => this.fetchGitStatusForProject(sessionId, key));
            this.loops.set(key, loop);
        }
        return loop;
    }

    /** Refreshes the session's folder a moment after the last call. */
    invalidate(sessionId: string): void {
        const key = this.keys.get(sessionId);
        if (!key) return;
        clearTimeout(this.timers.get(key));
        const timer = setTimeout(() => {
            this.timers.delete(key);
            this.loops.get(key)?.invalidate();
        }, DEBOUNCE_MS);
        this.timers.set(key, timer);
    }

    /**
     * Like `invalidate`, after a tool that may have written files. The refresh then also marks the folder's files as
     * rewritten, since a file can change without a change in git's counts of lines.
     */
    followTool(sessionId: string): void {
        const key = this.keys.get(sessionId);
        if (key) this.written.add(key);
        this.invalidate(sessionId);
    }

    stop(sessionId: string): void {
        const key = this.keys.get(sessionId);
        this.keys.delete(sessionId);
        if (!key || this.isShared(key)) return;
        clearTimeout(this.timers.get(key));
        this.timers.delete(key);
        this.written.delete(key);
        this.loops.get(key)?.stop();
        this.loops.delete(key);
    }

    clearForSession(sessionId: string): void {
        const key = this.keys.get(sessionId);
        this.stop(sessionId);
        if (key && !this.isShared(key)) storage.getState().applyGitStatus(key, null);
    }

    /** Never throws. After a failure the last known status stays until the next refresh. */
    async fetchGitStatusForProject(sessionId: string, key: string): Promise<void> {
        const shellId = this.chooseShell(sessionId, key);
        const cwd = shellId && metadataOf(shellId)?.path;
        if (!cwd) return;
        const isAfterTool = this.written.delete(key);
        const status = await this.askGit(shellId, cwd);
        if (status !== undefined) storage.getState().applyGitStatus(key, status, isAfterTool);
        else if (isAfterTool) this.written.add(key);
    }

    /** Null if the folder is in no repository, undefined if git's answer could not be had. */
    private async askGit(shellId: string, cwd: string): Promise<GitStatus | null | undefined> {
        try {
            const run = (command: string, timeout = 10_000) => this.bash(shellId, { command, cwd, timeout }, 'briefly');

            const check = await run(gitCommand('rev-parse', '--is-inside-work-tree'), 5_000);
            if (check.exitCode === NO_REPOSITORY) return null;
            // Without an answer nothing is known about the folder, so its last known status stays.
            if (!check.success || check.exitCode !== 0) return undefined;
            const status = await run(STATUS);
            if (status.exitCode === NOT_REACHED) return undefined;
            if (!status.success) {
                console.error('Failed to get git status:', status.error);
                return undefined;
            }
            const unstaged = await run(gitCommand('diff', '--numstat'));
            const staged = await run(gitCommand('diff', '--cached --numstat'));
            if ([unstaged, staged].some(({ exitCode }) => exitCode === NOT_REACHED)) return undefined;
            return parseGitStatusV2(
                status.stdout,
                unstaged.success ? unstaged.stdout : '',
                staged.success ? staged.stdout : '',
            );
        } catch (error) {
            console.error(`Error fetching git status for session ${shellId}:`, error);
            return undefined;
        }
    }

    /**
     * Picks a session of the folder to run git in, preferably one that is running: the shell of an ended session does
     * not answer.
     */
    private chooseShell(creatorId: string, key: string): string | undefined {
        const mapped = [...this.keys].filter(([, own]) => own === key).map(([sessionId]) => sessionId);
        // A session may have moved to another folder since it was mapped.
        const inFolder = [creatorId, ...mapped].filter((id) => this.getProjectKeyForSession(id) === key);
        return inFolder.find((id) => sessionOf(id)?.active) ?? inFolder[0];
    }

    private isShared(key: string): boolean {
        return [...this.keys.values()].includes(key);
    }
}

export const gitStatusSync = new GitStatusSync();
