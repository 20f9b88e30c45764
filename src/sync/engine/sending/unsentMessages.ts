import type { UnsentMessage } from '../../storage/persistence';

export interface UnsentStore {
    load(): readonly UnsentMessage[];
    save(messages: readonly UnsentMessage[]): void;
}

const MOST_KEPT = 50;

/**
 * The messages that the relay has not confirmed, stored on the device, since the system may end the app at any time.
 * After a restart they are not sent but show as not sent: an agent should not get a message later than its writer
 * expects. Each stays stored until the user takes it back, because the app may end again right after showing it.
 */
export class UnsentMessages {
    private messages: readonly UnsentMessage[];
    /**
     * By local id, messages that are no longer being sent and that the relay may have all the same, in a part of the
     * transcript that is not loaded. The value is true if the transcript does not show the message yet, as after a
     * restart.
     */
    private readonly doubts: Map<string, boolean>;
    /** Local ids of the failed messages that the user has been shown since the app's start. */
    private readonly told = new Set<string>();
    /**
     * Local ids of all messages that this instance has held. Any other stored message belongs to another tab of the
     * browser.
     */
    private readonly known = new Set<string>();
    /** By local id, the callbacks that wait to hear what has become of a message. */
    private readonly waiting = new Map<string, (hasArrived: boolean) => void>();

    constructor(
        private readonly store: UnsentStore,
        private readonly whenNoneHasFailed: () => void,
    ) {
        this.messages = store.load();
        this.doubts = new Map(this.messages.map(({ localId }) => [localId, true]));
    }

    add(message: UnsentMessage): void {
        const { localId } = message;
        const others = this.messages.filter((other) => other.localId !== localId);
        this.doubts.delete(localId);
        this.told.delete(localId);
        this.save([...others, message].slice(-MOST_KEPT));
    }

    /** Call it when the relay has these messages. Returns those of them that were stored here. */
    confirm(localIds: ReadonlySet<string>): UnsentMessage[] {
        for (const localId of localIds) this.tellOutcome(localId, true);
        const arrived = this.messages.filter(({ localId }) => localIds.has(localId));
        this.keep((message) => !arrived.includes(message));
        return arrived;
    }

    /** Resolves to true once the relay has the message, and to false when it is given up or its session goes. */
    untilSettled(localId: string): Promise<boolean> {
        return new Promise((resolve) => {
            this.waiting.set(localId, resolve);
        });
    }

    /** Whether the user has yet to deal with a message that is not sent any more. */
    hasFailed(): boolean {
        return this.messages.some(
            ({ localId, reason, isTakenBack }) => !isTakenBack && (reason || this.doubts.has(localId)),
        );
    }

    takenBack(shownId: string): UnsentMessage[] {
        return this.messages.filter(({ sessionId, isTakenBack }) => isTakenBack && sessionId === shownId);
    }

    /** Notes why these messages were not sent. `isInDoubt` says that the relay may have them all the same. */
    giveUp(localIds: ReadonlySet<string>, reason: string, { isInDoubt }: { isInDoubt: boolean }): void {
        for (const localId of localIds) {
            if (isInDoubt) this.doubts.set(localId, false);
            else this.doubts.delete(localId);
            this.tellOutcome(localId, false);
        }
        this.save(this.messages.map((message) => (localIds.has(message.localId) ? { ...message, reason } : message)));
    }

    inDoubt(sessionId: string): UnsentMessage[] {
        return this.messages.filter((message) => message.sessionId === sessionId && this.doubts.has(message.localId));
    }

    isUnshown(localId: string): boolean {
        return this.doubts.get(localId) === true;
    }

    /** Call it for a message that need not be looked for at the relay any more. */
    settle(localId: string): void {
        this.doubts.delete(localId);
    }

    /**
     * Notes that the relay does not have these messages up to the given number, so that a later search begins there.
     */
    missUpTo(afterSeq: number, localIds: ReadonlySet<string>): UnsentMessage[] {
        this.save(this.messages.map((message) => (localIds.has(message.localId) ? { ...message, afterSeq } : message)));
        return this.messages.filter(({ localId }) => localIds.has(localId));
    }

    /**
     * Call it when the session's transcript is loaded from the start again, with other numbers: its messages have to be
     * looked for and shown again.
     */
    showAgain(sessionId: string): void {
        const isOfSession = (message: UnsentMessage) => message.sessionId === sessionId;
        for (const { localId } of this.messages.filter(isOfSession)) {
            this.doubts.set(localId, true);
            this.told.delete(localId);
        }
        this.save(
            this.messages.map((message) => (isOfSession(message) ? { ...message, afterSeq: undefined } : message)),
        );
    }

    /**
     * Returns the session's failed messages that the user has not been shown since the app's start, and notes them as
     * shown. `toldAt` is their place in the transcript: `here`, or where they were shown before a restart.
     */
    tellGivenUp(shownId: string, here: number): (UnsentMessage & { toldAt: number })[] {
        const isUntold = ({ sessionId, localId, reason }: UnsentMessage) =>
            sessionId === shownId && !!reason && !this.doubts.has(localId) && !this.told.has(localId);
        const untold = this.messages.filter(isUntold).map((message) => ({ toldAt: here, ...message }));
        if (untold.length === 0) return untold;
        for (const { localId } of untold) this.told.add(localId);
        const places = new Map(untold.map((message) => [message.localId, message]));
        this.save(this.messages.map((message) => places.get(message.localId) ?? message));
        return untold;
    }

    /**
     * The user has the message back in the composer. A text without pictures stays stored, so that it is recognised
     * when it is sent again. It moves to the front of the list, where the first are dropped when there are too many.
     */
    takeBack(localId: string): UnsentMessage | undefined {
        const taken = this.messages.find((message) => message.localId === localId && message.reason);
        if (!taken) return undefined;
        const { reason: _, toldAt: __, ...text } = taken;
        const remembered = taken.pictures?.length ? [] : [{ ...text, isTakenBack: true }];
        this.save([...remembered, ...this.messages.filter((message) => message !== taken)]);
        return taken;
    }

    forgetSessions(isDeleted: (sessionId: string) => boolean): void {
        for (const { sessionId, localId } of this.messages) if (isDeleted(sessionId)) this.tellOutcome(localId, false);
        this.keep(({ sessionId }) => !isDeleted(sessionId));
    }

    private tellOutcome(localId: string, hasArrived: boolean): void {
        this.waiting.get(localId)?.(hasArrived);
        this.waiting.delete(localId);
    }

    private keep(isUnsent: (message: UnsentMessage) => boolean): void {
        const unsent = this.messages.filter(isUnsent);
        if (unsent.length < this.messages.length) this.save(unsent);
    }

    private save(messages: readonly UnsentMessage[]): void {
        for (const { localId } of [...this.messages, ...messages]) this.known.add(localId);
        const hadFailed = this.hasFailed();
        this.messages = messages;
        if (hadFailed && !this.hasFailed()) this.whenNoneHasFailed();
        try {
            const others = this.store.load().filter(({ localId }) => !this.known.has(localId));
            this.store.save([...others, ...messages]);
        } catch (error) {
            // A browser stores only a few megabytes. The message is sent all the same.
            console.warn('Cannot keep unsent messages:', error);
        }
    }
}
