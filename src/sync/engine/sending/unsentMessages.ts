import type { UnsentMessage } from '../../storage/persistence';
import { normalizeRawMessage } from '../../transcript/typesRaw';
import type { EngineContext } from '../engineContext';
import { showOwnMessages } from '../messages/messageQueue';
import { rejectionRecord } from './pendingMessages';

export interface UnsentStore {
    load(): readonly UnsentMessage[];
    save(messages: readonly UnsentMessage[]): void;
}

const REASON = 'The app was closed before the message could leave. Please retry.';
const MOST_KEPT = 50;

/**
 * What the user wrote and the relay has not confirmed. It outlives the app, which the system may end at any time, and
 * then stands in its place as not sent: an agent should not get it later than its writer expects.
 */
export class UnsentMessages {
    private messages: readonly UnsentMessage[];
    /** From an earlier run, and not in the transcript yet. */
    private readonly left: Set<UnsentMessage>;

    constructor(private readonly store: UnsentStore) {
        this.messages = store.load();
        this.left = new Set(this.messages);
    }

    add(message: UnsentMessage): void {
        this.save([...this.messages, message].slice(-MOST_KEPT));
    }

    /** The relay has them. */
    confirm(localIds: ReadonlySet<string>): void {
        this.keep(({ localId }) => !localIds.has(localId));
    }

    /** The session was deleted. */
    forgetSession(sessionId: string): void {
        this.keep((message) => message.sessionId !== sessionId);
    }

    /** Gives each out once. */
    takeLeft(sessionId: string): UnsentMessage[] {
        return this.messages.filter((message) => message.sessionId === sessionId && this.left.delete(message));
    }

    private keep(isUnsent: (message: UnsentMessage) => boolean): void {
        const unsent = this.messages.filter(isUnsent);
        if (unsent.length < this.messages.length) this.save(unsent);
    }

    private save(messages: readonly UnsentMessage[]): void {
        this.messages = messages;
        try {
            this.store.save(messages);
        } catch (error) {
            // A browser holds a few megabytes only. The message leaves all the same.
            console.warn('Cannot keep unsent messages:', error);
        }
    }
}

/** Call it once the session's newest messages are there: they may hold some of these. */
export async function showLeftMessages(engine: EngineContext, sessionId: string): Promise<void> {
    const keys = engine.account?.encryption.getSessionEncryption(sessionId);
    if (!keys) return;
    for (const { localId, content, createdAt } of engine.unsentMessages.takeLeft(sessionId)) {
        const shown = normalizeRawMessage(localId, localId, createdAt, await keys.decryptRaw(content));
        if (shown) showOwnMessages(engine, sessionId, [shown, rejectionRecord(localId, REASON, createdAt)]);
    }
}
