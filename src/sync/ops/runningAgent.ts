import { delay } from '@/utils/async/time';
import type { Metadata } from '@/wire/metadata';
import { engineAccess } from '../engineAccess';
import type { Session } from '../records';
import { isMachineOnline, isSessionOnline } from '../sessions/sessionState';
import { machineOf } from '../storage/machineOf';
import { sessionOf } from '../storage/sessionOf';
import { SIGN_OF_LIFE_MS, untilOnline } from '../storage/signOfLife';
import { storage } from '../storage/storage';
import { LINE_PATIENCE_MS, type Outcome } from './callAnswers';
import { sessionKill } from './sessionCalls';
import { writeSessionMetadata } from './sessionMetadata';

interface Resume {
    askedAt: number;
    /**
     * When the session had ended before, according to its record. As long as the record still names this time, it does
     * not know of the resumed agent yet.
     */
    endedBefore: number | undefined;
}

/** The sessions that were resumed from here. */
const resumes = new Map<string, Resume>();

/**
 * Call this before asking the computer to resume the session: the agent may run even if the computer's answer is lost,
 * and the session's record is updated late.
 */
export function noteResume({ id, metadata }: Session): void {
    const resume = { askedAt: Date.now(), endedBefore: metadata?.lifecycleStateSince };
    resumes.set(id, resume);
    // Once the agent has arrived, nobody has to wait for its start, not even if it soon ends again.
    void untilOnline(id, { milliseconds: START_MS }).then((hasArrived) => {
        if (hasArrived && resumes.get(id) === resume) forgetResume(id);
    });
}

/** Call this when no agent comes to this session: the computer has refused, or the agent goes on in another one. */
export function forgetResume(id: string): void {
    resumes.delete(id);
}

/** Whether the session was resumed from here, and its record does not know of that yet. */
function isResumeUnrecorded({ id, metadata }: Session): boolean {
    const resume = resumes.get(id);
    return resume !== undefined && resume.endedBefore === metadata?.lifecycleStateSince;
}

/** A resumed agent first has to start, which takes longer than to connect again. */
const START_MS = 12_000;

/** Resolves to whether the session's agent gives a sign of life in the time that it may need. */
function untilArrived(id: string): Promise<boolean> {
    const startsFor = (resumes.get(id)?.askedAt ?? 0) + START_MS - Date.now();
    // If the phone's clock was set back, the wait must not get longer.
    const milliseconds = Math.min(Math.max(startsFor, SIGN_OF_LIFE_MS), START_MS);
    return untilOnline(id, { milliseconds });
}

/**
 * Whether no agent can be on its way: the session's record says that it has ended, or its computer is off. Otherwise the
 * agent may be starting, or its computer may just have woken up.
 */
function isKnownToHaveEnded(session: Session): boolean {
    if (isAgentExpected(session)) return false;
    const machine = machineOf(storage.getState(), session);
    return session.metadata?.lifecycleState === 'archived' || (machine !== null && !isMachineOnline(machine));
}

/** Whether the session's agent should show soon: its computer has just woken up, or the agent was resumed from here. */
export function isAgentExpected(session: Session): boolean {
    return !!session.expectedSince || isResumeUnrecorded(session);
}

/**
 * Whether an agent runs the session: another device may have resumed it while this one slept. Fetches the sessions anew
 * and, unless the session is known to have ended, waits for its agent's first sign of life. Both together take at most
 * four seconds, or some more if the agent is coming back with its computer or was just resumed from here.
 */
export async function isRunningByNow(sessionId: string): Promise<boolean> {
    return (await lookForAgent(sessionId)).isRunning;
}

async function lookForAgent(sessionId: string, isInDoubt = false): Promise<{ isRunning: boolean; version?: number }> {
    const sign = untilArrived(sessionId);
    const list = engineAccess().refreshSessions();
    await Promise.race([sign, list.catch(() => {})]);
    const session = sessionOf(sessionId);
    if (!session) return { isRunning: false };
    const hasEnded = !isInDoubt && isKnownToHaveEnded(session);
    return { isRunning: hasEnded ? isSessionOnline(session) : await sign, version: session.metadataVersion };
}

/**
 * Each look may take as long as the wait for a sign of life, and each mode that somebody chooses meanwhile asks for
 * another look. This limit keeps them from delaying the agent for ever.
 */
const MOST_LOOKS = 4;

/**
 * Like `isRunningByNow`, for the moment before the computer is asked to resume the session. Another device may be about
 * to do the same. Only one of them can write on top of the same version of the session's record; the others look for
 * its agent once more.
 */
export async function isRunningOrResumed(sessionId: string): Promise<boolean> {
    for (let look = 1; look <= MOST_LOOKS; look++) {
        const { isRunning, version } = await lookForAgent(sessionId, look > 1);
        if (isRunning) return true;
        if (await isFirstToWrite(sessionId, version)) return false;
    }
    return false;
}

/**
 * Writes the session's record unchanged, and returns false if somebody else has written a newer version before. Any
 * other failure returns true: it does not keep the computer from resuming the session. Neither does a relay that is
 * silent: if this waited for all attempts, the press would be too old by then, and end without a word.
 */
async function isFirstToWrite(sessionId: string, version: number | undefined): Promise<boolean> {
    let isFirst = true;
    const writeNothingNew = () => {
        isFirst = sessionOf(sessionId)?.metadataVersion === version;
        return isFirst ? {} : null;
    };
    const writing = writeSessionMetadata(sessionId, writeNothingNew, LINE_PATIENCE_MS).catch(() => {});
    await Promise.race([writing, delay(LINE_PATIENCE_MS)]);
    return isFirst;
}

const DEAF_MS = 3_000;
const PAUSE_MS = 500;

/**
 * Ends a session's agent. An agent that has just started shows as online a moment before it takes calls, so a call that
 * fails is repeated for a few seconds.
 */
export async function endAgent(sessionId: string): Promise<Outcome> {
    const askedAt = Date.now();
    for (;;) {
        const outcome = await sessionKill(sessionId);
        const session = sessionOf(sessionId);
        const isDeaf = !outcome.success && session !== undefined && isSessionOnline(session);
        if (!isDeaf || Date.now() - askedAt > DEAF_MS) return outcome;
        await delay(PAUSE_MS);
    }
}

/**
 * The session that continues the same conversation, if its agent runs or is on its way: resuming a session in a terminal
 * gives it a new id.
 */
export function runningCopy({ id, metadata }: Session): Session | undefined {
    const conversation = conversationOf(metadata);
    if (!conversation) return undefined;
    const runs = (session: Session) => isSessionOnline(session) || !!session.expectedSince;
    return Object.values(storage.getState().sessions).find(
        (other) => other.id !== id && runs(other) && conversationOf(other.metadata) === conversation,
    );
}

const conversationOf = (metadata: Metadata | null) => metadata?.claudeSessionId || metadata?.codexThreadId;
