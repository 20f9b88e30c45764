import type { Metadata } from '@/wire/metadata';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import type { AgentModeKey, Session } from '../records';
import { noteAgentModePush } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { hasUnwrittenComposer } from '../storage/slices/sessionMerge';
import { storage } from '../storage/storage';
import { composeKezDraft, holdsModesByDraft } from './kezDraft';
import { writeSessionMetadata } from './sessionMetadata';
import { OversizedWrite, RefusedWrite } from './versionedWrite';

const FIRST_RETRY_MS = 1_000;
const LONGEST_RETRY_MS = 30_000;
/**
 * How many of this device's latest drafts can be recognised as its own in an update, if the answer to their write was
 * lost.
 */
const OWN_DRAFTS = 20;

const isConnected = () => storage.getState().socketStatus === 'connected';

/** Whether this device has chosen or written something for the session that the relay does not have. */
export function isAhead(session: Session): boolean {
    return isKezMetadataV1(session.metadata) ? hasUnwrittenComposer(session) : session.unwrittenModes !== undefined;
}

/**
 * Writes what a session's composer shows into the session's record. Only one write runs at a time; each takes what is
 * shown when it starts, and is repeated until the relay has it. Without a connection nothing is written: the next
 * connection schedules the write again.
 */
class SessionWriter {
    /** The timer of the debounce or of the next retry. They never run at the same time. */
    private timer: ReturnType<typeof setTimeout> | null = null;
    private running = false;
    private dirty = false;
    private retryDelay = FIRST_RETRY_MS;

    constructor(
        private readonly sessionId: string,
        private readonly onIdle: () => void,
    ) {}

    schedule(delay: number): void {
        this.clearTimer();
        if (delay > 0) this.startTimer(delay, () => this.flush());
        else this.flush();
    }

    private flush(): void {
        if (this.running) {
            this.dirty = true;
            return;
        }
        this.dirty = false;
        const session = sessionOf(this.sessionId);
        if (!session || !isAhead(session) || !isConnected()) {
            this.onIdle();
            return;
        }
        this.running = true;
        void this.run();
    }

    private async run(): Promise<void> {
        try {
            await writeSessionMetadata(this.sessionId, () => unwrittenOf(this.sessionId));
            this.retryDelay = FIRST_RETRY_MS;
        } catch (error) {
            this.fail(error);
        }
        this.running = false;
        if (this.dirty) this.flush();
        else if (this.timer === null) this.onIdle();
    }

    private fail(error: unknown): void {
        const { sessionId } = this;
        const session = sessionOf(sessionId);
        const isKez = isKezMetadataV1(session?.metadata);
        console.error(`Failed to sync ${isKez ? 'composer draft' : 'agent modes'} for session ${sessionId}`, error);
        // A newer write is already due and includes this one.
        if (this.dirty || this.timer !== null) return;
        if (error instanceof RefusedWrite && !isKez) {
            // The screen shows the refused choice until the session's next update.
            storage.getState().updateSessionAgentModes(sessionId, { unwrittenModes: undefined });
            return;
        }
        // An oversized draft stays on this device: whatever makes it shorter writes it.
        if (error instanceof OversizedWrite) return;
        this.startTimer(this.retryDelay, () => this.flush());
        this.retryDelay = Math.min(this.retryDelay * 2, LONGEST_RETRY_MS);
    }

    private startTimer(delay: number, action: () => void): void {
        this.timer = setTimeout(() => {
            this.timer = null;
            action();
        }, delay);
    }

    private clearTimer(): void {
        if (this.timer !== null) clearTimeout(this.timer);
        this.timer = null;
    }
}

const writers = new Map<string, SessionWriter>();

/** Writes what the session's record lacks after the delay, which starts anew with each call. */
export function scheduleSessionWrite(sessionId: string, delay: number): void {
    let writer = writers.get(sessionId);
    if (!writer) {
        writer = new SessionWriter(sessionId, () => writers.delete(sessionId));
        writers.set(sessionId, writer);
    }
    writer.schedule(delay);
}

/** What the session's record lacks, or null if there is nothing left to write. */
function unwrittenOf(sessionId: string): Partial<Metadata> | null {
    const session = sessionOf(sessionId);
    if (!session || !isAhead(session)) return null;
    if (isKezMetadataV1(session.metadata)) {
        const ownDrafts = [...(session.ownDrafts ?? []), session.draftUpdatedAt ?? 0].slice(-OWN_DRAFTS);
        storage.getState().updateSessionComposer(sessionId, { ownDrafts });
        // Even a removed draft is written again if the composer's modes need it: the harness may have taken over those
        // of another device's message since the draft was removed.
        const isDropped = session.draft == null && !holdsModesByDraft(session);
        return {
            draft: isDropped ? null : composeKezDraft(session),
            draftUpdatedAt: session.draftUpdatedAt ?? null,
        };
    }
    return sessionUpdateAgentModesMetadata(session);
}

/** The members to write: only those modes that were chosen here and are not in the record yet. */
export function sessionUpdateAgentModesMetadata(session: Session): Partial<Metadata> {
    storage.getState().updateSessionAgentModes(session.id, { unwrittenModes: noteAgentModePush(session) });
    const keys = Object.keys(session.unwrittenModes ?? {}) as AgentModeKey[];
    const { permissionMode } = session;
    if (keys.length > 1 && keys.includes('permissionMode') && permissionMode === session.metadata?.permissionMode) {
        // The same permission mode was chosen again. It is written alone, because other devices could not tell this
        // choice from a mere change of model or effort. The other modes follow in a write of their own.
        scheduleSessionWrite(session.id, 0);
        return { permissionMode };
    }
    return Object.fromEntries(keys.map((key) => [key, session[key] ?? null]));
}
