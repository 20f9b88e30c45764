import { InvalidateSync } from '@/utils/async/loops';
import { gitCommand } from '@/utils/git/gitCommand';
import type { GitStatus } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { parseGitStatusV2 } from './gitStatus';
import { NOT_REACHED, sessionBash } from './sessionFiles';
import { metadataOf } from './sessionMetadata';

const DEBOUNCE_MS = 300;
/** What git itself says of a folder that is in no repository. */
export const NO_REPOSITORY = 128;

/**
 * Keeps a summary of each working copy in the store. Sessions that run on one computer in one folder share the summary
 * and its refresh.
 */
export class GitStatusSync {
    private readonly loops = new Map<string, InvalidateSync>();
    private readonly keys = new Map<string, string>();
    private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
    /** The folders that have not been looked at since a tool may have written there. */
    private readonly written = new Set<string>();

    constructor(private readonly bash = sessionBash) {}

    getProjectKeyForSession(sessionId: string): string | null {
        return storage.getState().getSessionPathKey(sessionId);
    }

    /** The refresh of the session's folder; one that does nothing while nobody knows where the session runs. */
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

    /** The same after a tool that may have written. Lines may have changed of which git counts as many as before. */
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

    /** Never fails: the next change in the folder refreshes again. */
    async fetchGitStatusForProject(sessionId: string, key: string): Promise<void> {
        const shellId = this.chooseShell(sessionId, key);
        const cwd = shellId && metadataOf(shellId)?.path;
        if (!cwd) return;
        const isAfterTool = this.written.delete(key);
        const status = await this.askGit(shellId, cwd);
        if (status !== undefined) storage.getState().applyGitStatus(key, status, isAfterTool);
        else if (isAfterTool) this.written.add(key);
    }

    /** Null where there is no repository, undefined where nobody has told. */
    private async askGit(shellId: string, cwd: string): Promise<GitStatus | null | undefined> {
        try {
            const run = (command: string, timeout = 10_000) => this.bash(shellId, { command, cwd, timeout });

            const check = await run(gitCommand('rev-parse', '--is-inside-work-tree'), 5_000);
            if (check.exitCode === NO_REPOSITORY) return null;
            // Whoever does not answer says nothing of the folder: what is known of it stays.
            if (!check.success || check.exitCode !== 0) return undefined;
            const status = await run(
                gitCommand('status', '--porcelain=v2 --branch --show-stash --untracked-files=all'),
            );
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

    /** The shell of an ended session does not answer, while another one in the same folder may. */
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
