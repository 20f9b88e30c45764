import { delay } from '@/utils/async/time';
import { Listeners } from '@/utils/listeners';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentState } from '@/wire/agentState';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { deliverAnswer } from './answerDelivery';

/**
 * What was answered to an agent's requests, from the press until the agent state shows the decision. It outlives the
 * card: the list drops cards that are scrolled away, and answers go on without them.
 */
export interface SentAnswer {
    /** Which of the offered answers. */
    choice: string;
    state: 'sending' | 'failed';
    /** The decision was heard as it was made. */
    isHeardLive?: boolean;
}

/** How the decision came to be known here. */
export interface DecisionNews {
    /** The line was gone for a while since the press: somebody may have chosen a mode meanwhile. */
    wasCut: boolean;
    isLive: boolean;
}

/** For so long an answer that the computer has taken may wait to be written into the agent state. */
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
    /** Before the answer's sender learns of the decision, which is a moment later. */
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
    /** Called when the agent state shows a decision, whoever made it and however late: also after a line that was lost. */
    onDecided?: (news: DecisionNews) => void;
}

/** Gives one answer at a time to a request. False when it did not get through, or another is on its way. */
export async function sendAnswer({ sessionId, requestId, choice, send, onDecided }: Sending): Promise<boolean> {
    const key = keyOf(sessionId, requestId);
    if (answers.get(key)?.state === 'sending') return false;
    const answer: SentAnswer = { choice, state: 'sending' };
    keep(key, answer);
    const isCurrent = () => answers.get(key) === answer;
    // From before it is sent, as the agent state may be quicker than the computer's answer, or all that arrives.
    const decided = untilDecided(sessionId, requestId).then(({ isDecided, wasCut }) => {
        const isLive = answers.get(key)?.isHeardLive === true;
        keep(key, undefined);
        if (isDecided) onDecided?.({ wasCut, isLive });
    });
    try {
        await deliverAnswer({ sessionId, requestId, send, isUndecided: isCurrent });
    } catch (error) {
        if (isCurrent()) keep(key, { choice, state: 'failed' });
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

/** Whether there was a decision in the end: a request may also be gone without one. */
function untilDecided(sessionId: string, requestId: string): Promise<{ isDecided: boolean; wasCut: boolean }> {
    const sessionNow = () => sessionOf(sessionId);
    let seen = sessionNow()?.agentState;
    // A request may ask again under the id of one that was decided.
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
