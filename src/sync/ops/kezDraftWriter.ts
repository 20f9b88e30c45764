/*
 * Brings composer drafts to the relay in the background, with one writer per session kept in a map
 * for as long as it has work. A scheduled write waits for its timer, then reads the session from
 * the store, so edits made during the wait go out together. Changes that arrive during a write
 * lead to another one right after it, and failures are retried at growing intervals while the
 * socket is connected. Stamps decide whether this device's draft or the relay's is the later one.
 */
import type { Metadata } from '@/wire/metadata';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import { engineAccess } from '../engineAccess';
import type { Session } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { composeKezDraft } from './kezDraft';
import { writeSessionMetadata } from './sessionMetadata';

const FIRST_RETRY_MS = 1_000;
const LONGEST_RETRY_MS = 30_000;

const isConnected = () => storage.getState().socketStatus === 'connected';

/** Whether this device has a later state of the composer than the relay. */
export function isDraftAhead({ draftUpdatedAt, metadata }: Session): boolean {
    // A missing stamp counts as -1, so two missing stamps are equal and a stamp of 0 is already
    // ahead of none.
    return (draftUpdatedAt ?? -1) > (metadata?.draftUpdatedAt ?? -1);
}

/** Sends one session's draft: one write at a time, each with what the composer holds when it starts. */
class DraftWriter {
    /** The debounce or the next retry: never both. */
    private timer: ReturnType<typeof setTimeout> | null = null;
    private running = false;
    /**
     * Set when a flush is asked for during a write, whose draft may have been read before the
     * latest change.
     */
    private dirty = false;
    private retryDelay = FIRST_RETRY_MS;

    constructor(
        private readonly sessionId: string,
        private readonly onIdle: () => void,
    ) {}

    schedule(delay: number): void {
        // This also cancels a waiting retry, as the new write carries the same draft. The retry
        // delay keeps its length until a write succeeds.
        this.clearTimer();
        if (delay > 0) this.startTimer(delay, () => this.flush());
        else this.flush();
    }

    private flush(): void {
        if (this.running) {
            this.dirty = true;
            return;
        }
        this.running = true;
        this.dirty = false;
        void this.run();
    }

    private async run(): Promise<void> {
        try {
            await writeDraft(this.sessionId);
            this.retryDelay = FIRST_RETRY_MS;
        } catch (error) {
            console.error(`Failed to sync composer draft for session ${this.sessionId}`, error);
            // Without a connection the next one brings the draft along.
            if (!this.dirty && this.timer === null && isConnected()) this.retryLater();
        }
        // This has to come before the flush, which would otherwise only set the dirty mark again
        // and send nothing.
        this.running = false;
        if (this.dirty) this.flush();
        else if (this.timer === null) this.onIdle();
    }

    private retryLater(): void {
        this.startTimer(this.retryDelay, () => {
            const session = sessionOf(this.sessionId);
            if (isConnected() && session && isDraftAhead(session)) this.flush();
            else this.onIdle();
        });
        // The waits are 1, 2, 4, 8 and 16 seconds, then 30 each time.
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

const writers = new Map<string, DraftWriter>();

/** Writes the session's draft after the delay, which starts anew with each call. */
export function scheduleDraftWrite(sessionId: string, delay: number): void {
    let writer = writers.get(sessionId);
    if (!writer) {
        writer = new DraftWriter(sessionId, () => writers.delete(sessionId));
        writers.set(sessionId, writer);
    }
    writer.schedule(delay);
}

async function writeDraft(sessionId: string): Promise<void> {
    const session = sessionOf(sessionId);
    const cipher = engineAccess().encryption.getSessionEncryption(sessionId);
    if (!cipher || !session?.metadata) return;
    const own = readDraft(sessionId);
    if (!own) return;
    await writeSessionMetadata(session, cipher, own, (latest, version) => {
        const current = sessionOf(sessionId);
        const metadata = cipher.readMetadata(version, latest);
        // An older version must not replace newer metadata in the store.
        if (current && metadata && version >= current.metadataVersion) {
            storage.getState().applySessions([{ ...current, metadata, metadataVersion: version }]);
        }
        const stamp = latest.draftUpdatedAt;
        // On equal stamps the relay's draft wins. Otherwise the draft is read again, to include
        // edits made since the write began.
        const isOvertaken = typeof stamp === 'number' && stamp >= (current?.draftUpdatedAt ?? -1);
        return isOvertaken ? null : readDraft(sessionId);
    });
}

/** Null when there is no such composer any more. */
function readDraft(sessionId: string): Pick<Metadata, 'draft' | 'draftUpdatedAt'> | null {
    const session = sessionOf(sessionId);
    if (!session || !isKezMetadataV1(session.metadata)) return null;
    return {
        draft: session.draft == null ? null : composeKezDraft(session),
        draftUpdatedAt: session.draftUpdatedAt ?? null,
    };
}
