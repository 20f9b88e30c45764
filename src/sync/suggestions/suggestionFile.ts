import { log } from '@/log';
import { AsyncLock } from '@/utils/async/lock';
import { backoff } from '@/utils/async/time';
import { MOST_AT_ONCE } from '../files/printed/printedText';
import { getProjectFiles } from '../files/projectFiles';
import { type RipgrepResult, sessionRipgrep } from '../ops/sessionFiles';
import { isOnWindows } from '../ops/sessionMetadata';
import { sessionOf } from '../storage/sessionOf';
import { type FileEntry, readFileEntries } from './fileEntries';
import { type Entries, FuzzyIndex, type FuzzyOptions, type SearchWatch } from './fuzzyIndex';

/** A search that was waiting for a listing needs no further one if that listing ended less than this ago. */
const JUST_LISTED_MS = 1_000;
const UNLISTED_REST_MS = 60_000;
const ALL_FILES = ['--files', '--follow'];

export const FILE_SEARCH: FuzzyOptions<FileEntry> = {
    keys: [
        { name: 'fileName', weight: 0.7 },
        { name: 'fullPath', weight: 0.3 },
    ],
    threshold: 0.3,
};

/** A search that its signal ends resolves to null. A listing that is under way continues, for the next search. */
interface FileSearchOptions extends SearchWatch<FileEntry> {
    limit?: number;
}

interface SessionFiles {
    files: Entries<FileEntry>;
    index: FuzzyIndex<FileEntry> | null;
    /** When the last listing succeeded. */
    lastRefresh: number;
    /** The computer cannot send all names in one answer. */
    isLong: boolean;
    /**
     * When the names last did not arrive in one answer, and there was no repository whose list comes in pieces. Each
     * further attempt may cost the computer its connection, so a search goes without one for a while.
     */
    unlistedAt: number;
    refreshLock: AsyncLock;
}

/** The names in each session's working copy: listed by the computer now and then, and searched here. */
export class FileSearchCache {
    private readonly sessions = new Map<string, SessionFiles>();
    private readonly cacheTimeout = 300_000;

    constructor(
        private readonly ripgrep = sessionRipgrep,
        private readonly listProject = getProjectFiles,
    ) {}

    async search(
        sessionId: string,
        query: string | null | undefined,
        { limit = 10, signal, onGlimpse }: FileSearchOptions = {},
    ): Promise<FileEntry[] | null> {
        const listed = this.ensureCacheValid(sessionId, signal);
        // An earlier question may still wait for a computer that has fallen asleep, for most of a minute.
        const isAsleep = sessionOf(sessionId)?.active === false;
        if (isAsleep && this.getOrCreateSessionCache(sessionId).index) listed.catch(() => {});
        else await untilAborted(listed, signal);
        if (signal?.aborted) return null;
        const { files, index } = this.getOrCreateSessionCache(sessionId);
        if (!index) return [];
        return query?.trim() ? index.search(query, limit, { signal, onGlimpse }) : files.slice(0, limit);
    }

    getAllFiles(sessionId: string): FileEntry[] {
        const files = this.sessions.get(sessionId)?.files;
        return files?.slice(0, files.length) ?? [];
    }

    clearCache(sessionId?: string): void {
        if (sessionId === undefined) this.sessions.clear();
        else this.sessions.delete(sessionId);
    }

    private getOrCreateSessionCache(sessionId: string): SessionFiles {
        let record = this.sessions.get(sessionId);
        if (!record) {
            const unknown = { files: [], index: null, lastRefresh: 0, isLong: false, unlistedAt: 0 };
            record = { ...unknown, refreshLock: new AsyncLock() };
            this.sessions.set(sessionId, record);
        }
        return record;
    }

    private async ensureCacheValid(sessionId: string, signal?: AbortSignal): Promise<void> {
        const record = this.getOrCreateSessionCache(sessionId);
        if (record.files.length > 0 && Date.now() - record.lastRefresh <= this.cacheTimeout) return;
        await record.refreshLock.inLock(async () => {
            // Every keystroke has queued here: a failed listing must not be tried again for each of them.
            if (signal?.aborted || Date.now() - record.lastRefresh < JUST_LISTED_MS) return;
            if (Date.now() - record.unlistedAt < UNLISTED_REST_MS) return;
            log.log(`FileSearchCache: Refreshing file cache for session ${sessionId}...`);
            const listing = await this.fetchListing(sessionId, record);
            if (!listing) return;
            this.initializeSearchIndex(record, await readFileEntries(listing));
            log.log(`FileSearchCache: Cached ${record.files.length} files and directories for session ${sessionId}`);
        });
    }

    /** One name a line. Null if there are none, or if they could not be had. */
    private async fetchListing(sessionId: string, record: SessionFiles): Promise<string | null> {
        // Looked at before the first question: its answer may cost a session that is online its connection for a moment.
        const isOnline = sessionOf(sessionId)?.active;
        let hasFailed = false;
        if (!record.isLong) {
            const answer = await this.ripgrep(sessionId, ALL_FILES);
            const names = namesIn(sessionId, answer);
            if (names) return names;
            log.log(`FileSearchCache: No file list by search: ${answer?.error}`);
            if (!isOnline) {
                console.error('FileSearchCache: Failed to fetch files', answer?.error);
                return null;
            }
            hasFailed = !answer?.success;
        }
        const ask = async () => {
            const project = await this.listProject(sessionId);
            if (project === undefined) throw new Error('The computer did not answer');
            return project;
        };
        // An answer that was too long may have cost the computer its connection, which is back after a moment.
        const project = await backoff(ask, { attempts: isOnline ? 4 : 1 }).catch((error) => {
            console.error('FileSearchCache: Failed to fetch files', error);
            return undefined;
        });
        if (project === null && hasFailed) {
            // Only the line may have failed. Whoever has no names yet would see none until the rest is over.
            const answer = record.index ? null : await this.ripgrep(sessionId, ALL_FILES);
            if (!answer?.success) record.unlistedAt = Date.now();
            return namesIn(sessionId, answer);
        }
        if (!project) return null;
        const listing = project.files.map(({ fullPath }) => fullPath).join('\n');
        record.isLong = listing.length > MOST_AT_ONCE;
        return listing;
    }

    private initializeSearchIndex(record: SessionFiles, files: Entries<FileEntry>): void {
        const index = files.length > 0 ? new FuzzyIndex(files, FILE_SEARCH) : null;
        Object.assign(record, { files, index, lastRefresh: Date.now() });
    }
}

function namesIn(sessionId: string, answer: RipgrepResult | null): string | null {
    if (!answer?.success || typeof answer.stdout !== 'string' || !answer.stdout) return null;
    return isOnWindows(sessionId) ? answer.stdout.replaceAll('\\', '/') : answer.stdout;
}

function untilAborted(work: Promise<void>, signal: AbortSignal | undefined): Promise<void> {
    if (!signal) return work;
    return new Promise((resolve, reject) => {
        const end = () => resolve();
        signal.addEventListener('abort', end);
        work.then(resolve, reject).finally(() => signal.removeEventListener('abort', end));
    });
}

export const fileSearchCache = new FileSearchCache();

/** A blank query gives the first entries, files before folders. */
export function searchFiles(
    sessionId: string,
    query: string | null | undefined,
    options?: FileSearchOptions,
): Promise<FileEntry[] | null> {
    return fileSearchCache.search(sessionId, query, options);
}
