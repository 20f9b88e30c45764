import { delay } from '@/utils/async/time';
import type { Metadata } from '@/wire/metadata';
import { engineAccess } from '../engineAccess';
import type { Session } from '../records';
import { isSessionOnline } from '../sessions/sessionState';
import { sessionOf } from '../storage/sessionOf';
import { untilOnline } from '../storage/signOfLife';
import { storage } from '../storage/storage';
import { LINE_PATIENCE_MS, type Outcome } from './callAnswers';
import { sessionKill } from './sessionCalls';
import { writeSessionMetadata } from './sessionMetadata';

/** When the sessions ended that were resumed from here: what such a record tells of its end is over by then. */
const endsBeforeResume = new Map<string, number | undefined>();

/** To be called before the computer is asked: its agent may run though the answer is lost, and the record tells late. */
export function noteResume({ id, metadata }: Session): void {
    endsBeforeResume.set(id, metadata?.lifecycleStateSince);
}

/** By the session's record. Without that word its agent may be starting, or its computer may just have woken. */
function isKnownToHaveEnded({ id, metadata }: Session): boolean {
    if (metadata?.lifecycleState !== 'archived') return false;
    return !endsBeforeResume.has(id) || endsBeforeResume.get(id) !== metadata.lifecycleStateSince;
}

/**
 * Whether an agent runs the session, which another device may have resumed while this one slept. A fresh list and, unless
 * the session is known to have ended, the agent's first sign of life share four seconds.
 */
export async function isRunningByNow(sessionId: string): Promise<boolean> {
    return (await lookForAgent(sessionId)).isRunning;
}

async function lookForAgent(sessionId: string, isInDoubt = false): Promise<{ isRunning: boolean; version?: number }> {
    const sign = untilOnline(sessionId);
    const list = engineAccess().refreshSessions();
    await Promise.race([sign, list.catch(() => {})]);
    const session = sessionOf(sessionId);
    if (!session) return { isRunning: false };
    const hasEnded = !isInDoubt && isKnownToHaveEnded(session);
    return { isRunning: hasEnded ? isSessionOnline(session) : await sign, version: session.metadataVersion };
}

/** Each may take as long as a sign of life. People who choose a mode meanwhile must not put off the agent for ever. */
const MOST_LOOKS = 4;

/**
 * The same just before an agent is asked for, which another device may be doing at this very moment. Only one of them can
 * write into the same version of the session's record: the others look out for its agent once more.
 */
export async function isRunningOrResumed(sessionId: string): Promise<boolean> {
    for (let look = 1; look <= MOST_LOOKS; look++) {
        const { isRunning, version } = await lookForAgent(sessionId, look > 1);
        if (isRunning) return true;
        if (await isFirstToWrite(sessionId, version)) return false;
    }
    return false;
}

/** Writes the session's record as it is. Where that fails, an agent can be asked for all the same. */
async function isFirstToWrite(sessionId: string, version: number | undefined): Promise<boolean> {
    let isFirst = true;
    const writeNothingNew = () => {
        isFirst = sessionOf(sessionId)?.metadataVersion === version;
        return isFirst ? {} : null;
    };
    await writeSessionMetadata(sessionId, writeNothingNew, LINE_PATIENCE_MS).catch(() => {});
    return isFirst;
}

const DEAF_MS = 3_000;
const PAUSE_MS = 500;

/** Ends an agent that may have just come up: it can show that it is there a moment before it takes calls. */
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

/** The session in which an agent goes on with the same conversation: a terminal resumes it under a new id. */
export function runningCopy({ id, metadata }: Session): Session | undefined {
    const conversation = conversationOf(metadata);
    if (!conversation) return undefined;
    return Object.values(storage.getState().sessions).find(
        (other) => other.id !== id && isSessionOnline(other) && conversationOf(other.metadata) === conversation,
    );
}

const conversationOf = (metadata: Metadata | null) => metadata?.claudeSessionId || metadata?.codexThreadId;
