import { delay } from '@/utils/async/time';
import { Listeners } from '@/utils/listeners';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentState } from '@/wire/agentState';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { deliverAnswer } from './answerDelivery';

/**
 * An answer to an agent's request, kept from the press until the agent state shows the decision. It is kept here and
 * not in the request's card, because the list removes cards that are scrolled away.
 */
export interface SentAnswer {
    /** Which of the offered answers was pressed. */
    choice: string;
    state: 'sending' | 'failed';
    /** This device heard of the decision in the moment in which it was made. */
    isHeardLive?: boolean;
}

/** How the decision came to be known here. */
export interface DecisionNews {
    /** The connection was lost for a while since the press, and somebody may have chosen a mode meanwhile. */
    wasCut: boolean;
    isLive: boolean;
    /** What had become of the answer by then. "replaced": it had failed, and the person has answered once more. */
    fate: SentAnswer['state'] | 'replaced';
}

/** How long an answer that the computer has taken is kept while the agent state does not show the decision yet. */
const SETTLE_MS = 10_000;

const answers = new Map<string, SentAnswer>();
const listeners = new Listeners();
const keyOf = (sessionId: string, requestId: string) => `${sessionId} ${requestId}`;

function keep(key: string, answer: SentAnswer | undefined): void {
    if (answer) answers.set(key, answer);
    else answers.delete(key);
    listeners.tell();
}

export const sentAnswers = {
    subscribe: listeners.subscribe,
    of: (sessionId: string, requestId: string) => answers.get(keyOf(sessionId, requestId)),
    /**
     * Notes that a decision is heard in the moment in which it is made. Call this before `onDecided` is called, which
     * happens just after the store takes the decision.
     */
    hearLive(sessionId: string, requestId: string): void {
        const answer = answers.get(keyOf(sessionId, requestId));
        if (answer) answer.isHeardLive = true;
    },
};

interface Sending {
    sessionId: string;
    requestId: string;
    choice: string;
    send: () => Promise<void>;
    /** Returns false if the person has chosen something since the press that the answer would undo. */
    isMeant?: () => boolean;
    /**
     * Called when the agent state shows a decision, whoever made it and however late, even after `sendAnswer` has
     * failed.
     */
    onDecided?: (news: DecisionNews) => void;
}

/**
 * Sends an answer to a request. Returns false, and sends nothing, while another answer to it is on its way. Throws if
 * the answer could not be delivered.
 */
export async function sendAnswer(sending: Sending): Promise<boolean> {
    const { sessionId, requestId, choice, onDecided } = sending;
    const key = keyOf(sessionId, requestId);
    if (answers.get(key)?.state === 'sending') return false;
    let answer: SentAnswer = { choice, state: 'sending' };
    keep(key, answer);
    const isCurrent = () => answers.get(key) === answer;
    // The watch begins before the answer is sent: the agent state may show the decision before the computer's answer
    // arrives, and even if that answer is lost.
    const decided = untilDecided(sessionId, requestId).then(({ isDecided, wasCut }) => {
        const latest = answers.get(key);
        keep(key, undefined);
        const fate = latest && latest !== answer ? 'replaced' : answer.state;
        if (isDecided) onDecided?.({ wasCut, isLive: latest?.isHeardLive === true, fate });
    });
    try {
        await deliverAnswer({ ...sending, isUndecided: isCurrent });
    } catch (error) {
        if (isCurrent()) {
            answer = { choice, state: 'failed' };
            keep(key, answer);
        }
        throw error;
    }
    await Promise.race([decided, delay(SETTLE_MS)]);
    if (isCurrent()) keep(key, undefined);
    return true;
}

const decisionOn = (state: AgentState, id: string) =>
    ownEntry(state.completedRequests ?? {}, id) ?? ownEntry(state.completedCommunications ?? {}, id);

const isOpen = (state: AgentState, id: string) =>
    Object.hasOwn(state.requests ?? {}, id) || Object.hasOwn(state.communications ?? {}, id);

/** Resolves when the request is no longer open. `isDecided` is false if it went away without a decision. */
function untilDecided(sessionId: string, requestId: string): Promise<{ isDecided: boolean; wasCut: boolean }> {
    const sessionNow = () => sessionOf(sessionId);
    let seen = sessionNow()?.agentState;
    // An agent may ask again under the id of a request that was decided. That earlier decision does not count.
    const earlier = seen && decisionOn(seen, requestId);
    const hasLine = () => storage.getState().socketStatus === 'connected';
    let wasCut = !hasLine();
    return new Promise((resolve) => {
        const stop = storage.subscribe(() => {
            wasCut ||= !hasLine();
            const session = sessionNow();
            if (session && (!session.agentState || session.agentState === seen)) return;
            seen = session?.agentState;
            const decision = seen && decisionOn(seen, requestId);
            const isDecided = !!decision && !deepEqual(decision, earlier);
            if (!isDecided && seen && isOpen(seen, requestId)) return;
            stop();
            resolve({ isDecided, wasCut });
        });
    });
}
