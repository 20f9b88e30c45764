import { appLifecycle } from '@/platform/app/appLifecycle';
import { untilAppIsUsed } from '@/platform/app/untilAppIsUsed';
import { InvalidateSync } from '@/utils/async/loops';
import { countFiles, countLines } from '@/utils/git/countFiles';
import { gitCommand } from '@/utils/git/gitCommand';
import type { GitStatus } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { parseGitStatusV2 } from './gitStatus';
import { NOT_REACHED, sessionBash } from './sessionFiles';
import { isOnWindows, metadataOf } from './sessionMetadata';

const STATUS = gitCommand('status', '--porcelain=v2 --branch --show-stash --untracked-files=all');
const UNSTAGED = gitCommand('diff', '--numstat');
const STAGED = gitCommand('diff', '--cached --numstat');
/** In a huge repository git works for this long. A call waits a little longer. */
const TIMEOUT_MS = 40_000;
const DEBOUNCE_MS = 300;
/**
 * After a look git rests, for longer where it has worked for longer: in a large repository it would otherwise keep the
 * computer busy for as long as an agent works.
 */
const SHORTEST_REST_MS = 5_000;
const LONGEST_REST_MS = 30_000;
const REST_FOR_WORK = 3;
/** The exit code of git in a folder that belongs to no repository. */
export const NO_REPOSITORY = 128;

interface Folder {
    readonly loop: InvalidateSync;
    /** Something may have changed since the last look began. */
    isDue: boolean;
    /** A tool may have written files since the last look that succeeded. */
    isWritten: boolean;
    /** Git is at work, or rests. Until that is over, news waits. */
    isBusy: boolean;
    hasFailed: boolean;
    /** Ends the rest, or the short wait for further news. */
    timer?: ReturnType<typeof setTimeout>;
}

/**
 * Keeps a summary of each working copy in the store. Sessions that run on one computer in one folder share the summary
 * and its refresh.
 */
export class GitStatusSync {
    private readonly folders = new Map<string, Folder>();
    private readonly keys = new Map<string, string>();

    constructor(
        private readonly bash = sessionBash,
        private readonly lifecycle = appLifecycle,
    ) {}

    getProjectKeyForSession(sessionId: string): string | null {
        return storage.getState().getSessionPathKey(sessionId);
    }

    /**
     * The refresh loop of the session's folder, for what a person asks for: it does not wait for the end of git's rest.
     * It does nothing as long as the session's folder is unknown.
     */
    getSync(sessionId: string): InvalidateSync {
        const key = this.getProjectKeyForSession(sessionId);
        if (!key) return new InvalidateSync(async () => {});
        if (this.keys.get(sessionId) !== key) this.stop(sessionId);
        this.keys.set(sessionId, key);
        let folder = this.folders.get(key);
        if (!folder) {
            const loop = new InvalidateSync(() => this.look(sessionId, key));
            folder = { loop, isDue: false, isWritten: false, isBusy: false, hasFailed: false };
            this.folders.set(key, folder);
        }
        return folder.loop;
    }

    /**
     * Refreshes the session's folder after news of it: a moment after the last call, or once git has rested. Only for a
     * session that `getSync` or `follow` knows.
     */
    invalidate(sessionId: string): void {
        const folder = this.folderOf(sessionId);
        if (!folder) return;
        folder.isDue = true;
        if (!folder.isBusy) this.lookAfter(folder, DEBOUNCE_MS);
    }

    /**
     * Like `invalidate`, but looks up the session's folder first. That is needed for a session that nobody has opened yet,
     * and for one that works in another folder by now.
     */
    follow(sessionId: string): void {
        this.getSync(sessionId);
        this.invalidate(sessionId);
    }

    /**
     * Like `follow`, after a tool that may have written files. The refresh then also marks the folder's files as
     * rewritten, since a file can change without a change in git's counts of lines.
     */
    followTool(sessionId: string): void {
        this.getSync(sessionId);
        const folder = this.folderOf(sessionId);
        if (folder) folder.isWritten = true;
        this.invalidate(sessionId);
    }

    stop(sessionId: string): void {
        const key = this.keys.get(sessionId);
        this.keys.delete(sessionId);
        if (!key || this.isShared(key)) return;
        const folder = this.folders.get(key);
        clearTimeout(folder?.timer);
        folder?.loop.stop();
        this.folders.delete(key);
    }

    clearForSession(sessionId: string): void {
        const key = this.keys.get(sessionId);
        this.stop(sessionId);
        if (key && !this.isShared(key)) storage.getState().applyGitStatus(key, null);
    }

    /** Never throws. After a failure the last known status stays, and the answer is false. */
    async fetchGitStatusForProject(sessionId: string, key: string, isAfterTool = false): Promise<boolean> {
        const shellId = this.chooseShell(sessionId, key);
        const cwd = shellId && metadataOf(shellId)?.path;
        if (!cwd) return true;
        const status = await this.askGit(shellId, cwd);
        if (status === undefined) return false;
        storage.getState().applyGitStatus(key, status, isAfterTool);
        return true;
    }

    private async look(sessionId: string, key: string): Promise<void> {
        const folder = this.folders.get(key);
        if (!folder) return;
        const { isWritten, hasFailed } = folder;
        clearTimeout(folder.timer);
        Object.assign(folder, { isDue: false, isWritten: false, isBusy: true });
        const begin = Date.now();
        folder.hasFailed = !(await this.fetchGitStatusForProject(sessionId, key, isWritten));
        if (folder.hasFailed) {
            folder.isWritten ||= isWritten;
            // What has changed may have been the last change of all, so it is looked for once more.
            folder.isDue ||= !hasFailed;
        }
        if (this.folders.get(key) !== folder) return;
        // The clock may have been set meanwhile.
        const rest = Math.max(SHORTEST_REST_MS, REST_FOR_WORK * (Date.now() - begin));
        this.lookAfter(folder, Math.min(rest, LONGEST_REST_MS));
    }

    /** Looks after this time if there is news then, but not while the app is in the background. */
    private lookAfter(folder: Folder, milliseconds: number): void {
        clearTimeout(folder.timer);
        folder.timer = setTimeout(async () => {
            folder.isBusy = false;
            if (folder.isDue) await untilAppIsUsed(this.lifecycle);
            // Whoever has returned to the session has already had it looked at.
            if (folder.isDue) folder.loop.invalidate();
        }, milliseconds);
    }

    /** Null if the folder is in no repository, undefined if git's answer could not be had. */
    private async askGit(shellId: string, cwd: string): Promise<GitStatus | null | undefined> {
        try {
            const run = (command: string, timeout = TIMEOUT_MS) =>
                this.bash(shellId, { command, cwd, timeout }, 'briefly');

            const check = await run(gitCommand('rev-parse', '--is-inside-work-tree'), 5_000);
            if (check.exitCode === NO_REPOSITORY) return null;
            // Without an answer nothing is known about the folder, so its last known status stays.
            if (!check.success || check.exitCode !== 0) return undefined;
            const isWindows = isOnWindows(shellId);
            const status = await run(countFiles(STATUS, isWindows));
            if (status.exitCode === NOT_REACHED) return undefined;
            if (!status.success) {
                console.error('Failed to get git status:', status.error);
                return undefined;
            }
            const unstaged = await run(countLines(UNSTAGED, isWindows));
            const staged = await run(countLines(STAGED, isWindows));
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

    private folderOf(sessionId: string): Folder | undefined {
        return this.folders.get(this.keys.get(sessionId) ?? '');
    }

    private isShared(key: string): boolean {
        return [...this.keys.values()].includes(key);
    }
}

export const gitStatusSync = new GitStatusSync();
