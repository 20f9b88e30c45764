import type { UnsentMessage } from '../../storage/persistence';

export interface UnsentStore {
    load(): readonly UnsentMessage[];
    save(messages: readonly UnsentMessage[]): void;
}

const MOST_KEPT = 50;

/**
 * What the user wrote and the relay has not confirmed. It outlives the app, which the system may end at any time, and
 * then stands in its place as not sent: an agent should not get it later than its writer expects. There it stays until
 * its writer takes it back: whoever has only seen it may lose the app the next moment.
 */
export class UnsentMessages {
    private messages: readonly UnsentMessage[];
    /**
     * By local id, those that nobody sends any more and that the relay may have all the same, beyond the newest page of
     * their session. True for one that is not in the transcript yet, such as one from an earlier run.
     */
    private readonly doubts: Map<string, boolean>;
    /** By local id, those that their writer has been told of since the app's start. */
    private readonly told = new Set<string>();
    /** By local id, all that were ever here. Whatever else is stored is another tab's of the browser. */
    private readonly known = new Set<string>();
    /** By local id, those who wait to hear what has become of a message. */
    private readonly waiting = new Map<string, (hasArrived: boolean) => void>();

    constructor(private readonly store: UnsentStore) {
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

    /** The relay has them. Gives what was kept of them. */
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

    takenBack(shownId: string): UnsentMessage[] {
        return this.messages.filter(({ sessionId, isTakenBack }) => isTakenBack && sessionId === shownId);
    }

    /** They show as not sent from now on. */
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

    /** It stands in the transcript, and is still on its way. */
    settle(localId: string): void {
        this.doubts.delete(localId);
    }

    /** The relay does not have them up to this number, and is not asked for that part again after the next start. */
    missUpTo(afterSeq: number, localIds: ReadonlySet<string>): UnsentMessage[] {
        this.save(this.messages.map((message) => (localIds.has(message.localId) ? { ...message, afterSeq } : message)));
        return this.messages.filter(({ localId }) => localIds.has(localId));
    }

    /** The session's transcript comes anew, with other numbers. */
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

    /** Those of a session that are about to be told to their writer: here, or where they were before the app's end. */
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

    /** Its writer has it again. A text is remembered, ahead of the others: there the first go when they are too many. */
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
        this.messages = messages;
        try {
            const others = this.store.load().filter(({ localId }) => !this.known.has(localId));
            this.store.save([...others, ...messages]);
        } catch (error) {
            // A browser holds a few megabytes only. The message leaves all the same.
            console.warn('Cannot keep unsent messages:', error);
        }
    }
}
