import type { UnsentMessage } from '../storage/persistence';
import type { NormalizedMessage } from '../transcript/messageTypes';
import { normalizeRawMessage } from '../transcript/typesRaw';
import type { EngineContext } from './engineContext';
import { enqueueMessages } from './messageQueue';
import { eventRecord } from './pendingMessages';

export interface UnsentStore {
    load(): readonly UnsentMessage[];
    save(messages: readonly UnsentMessage[]): void;
}

const REASON = 'The app was closed before the message could leave. Please retry.';

/**
 * What the user wrote and the relay has not confirmed. It outlives the app, which the system may end at any time, and
 * then shows as not sent: an agent should not get it later than its writer expects.
 */
export class UnsentMessages {
    private readonly messages: Map<string, UnsentMessage>;
    /** From an earlier run, and not in the transcript yet. */
    private readonly left: Set<string>;

    constructor(private readonly store: UnsentStore) {
        this.messages = new Map(store.load().map((message) => [message.localId, message]));
        this.left = new Set(this.messages.keys());
    }

    add(message: UnsentMessage): void {
        this.messages.set(message.localId, message);
        this.save();
    }

    /** The relay's own copies tell that a message has arrived, even if its answer was lost. */
    confirm(records: readonly NormalizedMessage[]): void {
        if (this.messages.size === 0) return;
        this.forget(records.flatMap(({ id, localId }) => (localId && localId !== id ? localId : [])));
    }

    /** Only what still waits stays. Who got another message through has seen what became of those that were shown. */
    settle(sessionId: string, waiting: readonly { localId: string }[]): void {
        const ids = new Set(waiting.map(({ localId }) => localId));
        this.forget(this.idsOf(sessionId).filter((localId) => !ids.has(localId) && !this.left.has(localId)));
    }

    /** The session was deleted. */
    forgetSession(sessionId: string): void {
        this.forget(this.idsOf(sessionId));
    }

    /** Gives each out once. */
    takeLeft(sessionId: string): UnsentMessage[] {
        const ids = this.idsOf(sessionId).filter((localId) => this.left.delete(localId));
        return ids.flatMap((localId) => this.messages.get(localId) ?? []);
    }

    private idsOf(sessionId: string): string[] {
        return [...this.messages.values()].flatMap((message) =>
            message.sessionId === sessionId ? message.localId : [],
        );
    }

    private forget(localIds: readonly string[]): void {
        const known = localIds.filter((localId) => this.messages.delete(localId));
        if (known.length > 0) this.save();
    }

    private save(): void {
        this.store.save([...this.messages.values()]);
    }
}

/** Call it once the session's newest messages are there: they may hold some of these. */
export async function showLeftMessages(engine: EngineContext, sessionId: string): Promise<void> {
    const keys = engine.account?.encryption.getSessionEncryption(sessionId);
    if (!keys) return;
    for (const { localId, content, createdAt } of engine.unsentMessages.takeLeft(sessionId)) {
        const shown = normalizeRawMessage(localId, localId, createdAt, await keys.decryptRaw(content));
        const rejection = { type: 'user-message-rejected', ref: localId, reason: REASON } as const;
        if (shown) enqueueMessages(engine, sessionId, [shown, eventRecord(rejection, engine.clock.now())]);
    }
}
