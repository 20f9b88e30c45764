import { delay } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import { engineAccess } from '../../engineAccess';
import type { Session } from '../../records';
import { isAgentAtWork } from '../../sessions/sessionState';
import { storage } from '../../storage/storage';
import type { Message } from '../../transcript/messageTypes';

/**
 * Whether nobody has used a session that a computer has made for a start. An unused session still belongs to that
 * start, even after the start has ended. A session is used once somebody has written in it, once its agent works or has
 * worked, or once it was archived. It is then neither stopped nor sent a first message.
 */
export function isUnused({ metadata, ...session }: Session, transcript: readonly Pick<Message, 'kind'>[]): boolean {
    if (metadata?.lifecycleState === 'archived' || isAgentAtWork({ metadata, ...session })) return false;
    // Events do not count as use: an agent may report that it has started.
    return transcript.every(({ kind }) => kind === 'agent-event');
}

const PATIENCE_MS = 10_000;

/** Whether the phone has heard that the session was deleted. One that is only not listed yet may still come. */
function isGone(sessionId: string): boolean {
    const { sessions, goneSessionIds } = storage.getState();
    return goneSessionIds.has(sessionId) && !ownEntry(sessions, sessionId);
}

/** Whether the phone has heard that somebody has deleted or archived the session. */
export function wasPutAway(sessionId: string): boolean {
    const session = ownEntry(storage.getState().sessions, sessionId);
    return isGone(sessionId) || session?.metadata?.lifecycleState === 'archived';
}

/**
 * Like `isUnused`, by the latest state of the relay. "unknown" if the relay does not answer in time, "unlisted" if it
 * does not have the session yet. One that was deleted is no longer anybody's start and counts as used.
 */
export async function lookWhetherUnused(sessionId: string): Promise<'unused' | 'used' | 'unlisted' | 'unknown'> {
    const isCurrent =
        !isGone(sessionId) &&
        (await Promise.race([engineAccess().bringUpToDate(sessionId), delay(PATIENCE_MS).then(() => false)]));
    if (isGone(sessionId)) return 'used';
    if (!isCurrent) return 'unknown';
    const { sessions, sessionMessages } = storage.getState();
    const session = ownEntry(sessions, sessionId);
    if (!session) return 'unlisted';
    return isUnused(session, ownEntry(sessionMessages, sessionId)?.messages ?? []) ? 'unused' : 'used';
}
