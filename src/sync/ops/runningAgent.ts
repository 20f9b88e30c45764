import { delay, PATIENCE_MS, whilePatient } from '@/utils/async/time';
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

/** A resumed agent first has to start, which takes longer than to connect again. */
export const START_MS = 12_000;

/** The sessions that were resumed from here and whose agents are still to come, each with its agent's arrival. */
const arrivals = new Map<string, Promise<boolean>>();

/**
 * Call this before asking the computer to resume the session: the agent may run even if the computer's answer is lost,
 * and the session's record is updated late.
 */
export function noteResume(id: string): void {
    const arrival = untilOnline(id, { milliseconds: START_MS });
    arrivals.set(id, arrival);
    // Once the agent has arrived, nobody has to wait for its start, not even if it soon ends again.
    void arrival.then(() => {
        if (arrivals.get(id) === arrival) forgetResume(id);
    });
}

/** Call this when no agent comes to this session: the computer has refused, or the agent goes on in another one. */
export function forgetResume(id: string): void {
    arrivals.delete(id);
}

/**
 * Resolves to whether an agent runs the session, once none can be on its way any more. Usually that is known at once. It
 * takes some seconds if the agent was just resumed or is coming back with its computer, or has only just fallen silent.
 */
export async function untilArrived(sessionId: string): Promise<boolean> {
    const session = sessionOf(sessionId);
    if (!session) return false;
    return arrivals.get(sessionId) ?? untilOnline(sessionId, { milliseconds: doubtMs(session) });
}

/**
 * How much longer an agent may turn up although nobody has told this phone of it: it may have lost its connection, or
 * another device may be resuming it. Zero if the session's record says that it has ended and no device has resumed it
 * since, if its computer is off, or if this phone has heard nothing of the agent for longer than a start takes.
 */
function doubtMs(session: Session): number {
    const state = storage.getState();
    const machine = machineOf(state, session);
    const isOff = machine !== null && !isMachineOnline(machine);
    if ((session.metadata?.lifecycleState === 'archived' && !session.silentSince) || isOff) return 0;
    const silentSince = Math.max(session.silentSince ?? 0, state.socketLastConnectedAt ?? 0);
    return Math.min(Math.max(silentSince + START_MS - Date.now(), 0), SIGN_OF_LIFE_MS);
}

/**
 * Fetches the sessions anew, and resolves to whether an agent runs this one: another device may have resumed it while
 * this one slept.
 */
export async function isRunningByNow(sessionId: string): Promise<boolean> {
    return (await lookForAgent(sessionId)).isRunning;
}

/** How long one look for an agent takes at most, together with `isFirstToWrite`. */
export const LOOK_MS = PATIENCE_MS + START_MS + PATIENCE_MS + LINE_PATIENCE_MS;

async function lookForAgent(sessionId: string, isInDoubt = false): Promise<{ isRunning: boolean; version?: number }> {
    await whilePatient(engineAccess().refreshSessions());
    const session = sessionOf(sessionId);
    if (!session) return { isRunning: false };
    const { socketLastConnectedAt } = storage.getState();
    const hasArrived = await (isInDoubt ? untilOnline(sessionId) : untilArrived(sessionId));
    const isSameLine = storage.getState().socketLastConnectedAt === socketLastConnectedAt;
    // The agent's first sign of life may have been lost with the line, and the next one may take a while.
    if (!hasArrived && !isSameLine) await whilePatient(engineAccess().refreshSessions());
    const latest = sessionOf(sessionId);
    const isRunning = hasArrived || (latest !== undefined && isSessionOnline(latest));
    return { isRunning, version: session.metadataVersion };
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
