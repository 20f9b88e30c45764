import { engineAccess } from '@/sync/engineAccess';
import { callOffStartOf } from '@/sync/newSession/start/sessionStarter';
import { LINE_PATIENCE_MS } from '@/sync/ops/callAnswers';
import { START_MS, untilArrived } from '@/sync/ops/runningAgent';
import type { Session } from '@/sync/records';
import { CALL_TIMEOUT_MS } from '@/sync/relay/socket/socketClient';
import { isAgentAtWork, isSessionOnline } from '@/sync/sessions/sessionState';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { delay } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';
import { connected } from './connected';
import { USUAL_RESUME_MS, untilResumed } from './resumeSession';

/** What a person has decided about a session, by what the phone showed them of it. */
export interface Decision {
    /**
     * Ask this before each step that cannot be undone. It makes sure what the agent does by now, and asks the person
     * again if the agent has gone to work since, or was resumed, or if another question has stood for long meanwhile.
     * Once they have said no, this stays false. Otherwise a task that is still on its way to the session is called off.
     * Throws an error with a text for them if nobody can tell, or if the phone has slept since the press.
     */
    holds(): Promise<boolean>;
    /** Whether nothing has changed since `holds`, as far as the phone knows without a further wait. */
    isUntouched(): boolean;
    /**
     * Asks the person something else on the way. Its answer is a new press. But the question may stand for hours, in
     * which somebody may have gone on with the session and come to an end. Throws like `holds` if the phone has slept
     * before it could ask.
     */
    ask(question: () => Promise<boolean>): Promise<boolean>;
}

export function decidedOn(session: Session, askAgain: (latest: Session) => Promise<boolean>): Decision {
    const { id } = session;
    let shown = session;
    let isRevoked = false;
    let isForgotten = false;
    let confirmedAt = Date.now();

    const hasSlept = () => Date.now() - confirmedAt > PRESS_HOLDS_MS;
    const confirm = () => {
        if (hasSlept()) throw new JorviError(t('modals.serverUnreachable'), false);
        confirmedAt = Date.now();
    };
    const changed = () => {
        const latest = sessionOf(id);
        return latest && (isForgotten || hasGoneOn(shown, latest)) ? latest : null;
    };
    const ask = async (question: () => Promise<boolean>) => {
        confirm();
        const answer = await question();
        isForgotten ||= hasSlept();
        confirmedAt = Date.now();
        return answer;
    };
    const holds = async () => {
        while (!isRevoked) {
            await untilKnown(id);
            confirm();
            const latest = changed();
            if (!latest) {
                // Not at the press: the person may still say no, and without a line the session stays.
                callOffStartOf(id);
                return true;
            }
            shown = latest;
            isForgotten = false;
            isRevoked = !(await askAgain(latest));
            confirmedAt = Date.now();
        }
        return false;
    };
    return { holds, isUntouched: () => !hasSlept() && !changed(), ask };
}

function hasGoneOn(shown: Session, latest: Session): boolean {
    if (isAgentAtWork(shown)) return false;
    const wasRunning = isSessionOnline(shown) || !!shown.expectedSince;
    return isAgentAtWork(latest) || (isSessionOnline(latest) && !wasRunning);
}

/** An agent at work says so every few seconds. A connection that is newer than this may not have brought it yet. */
const NEW_LINE_MS = 4_000;
/** On a slow connection the list of all sessions takes long, but it is seldom needed. */
const LIST_MS = 30_000;
/**
 * The longest that a decision can take from one look at it to the next: one call to the computer, and all waits of
 * `untilKnown`. If more time has passed, the phone has slept, and the press no longer counts.
 */
const PRESS_HOLDS_MS = CALL_TIMEOUT_MS + LINE_PATIENCE_MS + LIST_MS + NEW_LINE_MS + USUAL_RESUME_MS + START_MS;

/** Waits until the phone knows what the session's agent does. Usually one short question to the relay is enough. */
async function untilKnown(id: string): Promise<void> {
    let line: number;
    do {
        line = await connectedSince();
        const listed = engineAccess().refreshSessions(LINE_PATIENCE_MS);
        if (!(await isDoneWithin(LIST_MS, listed))) throw new JorviError(t('modals.serverUnreachable'), false);
        await untilResumed(id);
        // Only an agent that runs may be at work. If the phone's clock was set back, the wait must not get longer.
        if (await untilArrived(id)) await delay(Math.min(line + NEW_LINE_MS - Date.now(), NEW_LINE_MS));
        // Another connection may have missed something.
    } while (line !== (await connectedSince()));
}

async function connectedSince(): Promise<number> {
    await connected();
    return storage.getState().socketLastConnectedAt ?? 0;
}

const isDoneWithin = (milliseconds: number, work: Promise<unknown>): Promise<boolean> =>
    Promise.race([work.then(() => true), delay(milliseconds).then(() => false)]);
