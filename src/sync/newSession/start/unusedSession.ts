import { delay } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import { engineAccess } from '../../engineAccess';
import type { Session } from '../../records';
import { isAgentAtWork } from '../../sessions/sessionState';
import { storage } from '../../storage/storage';
import type { Message } from '../../transcript/messageTypes';

/**
 * Whose is a session that a computer has made for a start? It belongs to that start for as long as the start runs. Later
 * it still does if nobody has used it since; a session in which somebody has written, or whose agent works or has worked,
 * and one that was archived, belongs to whoever did that. It is not stopped then, and gets no first message.
 */
export function isUnused({ metadata, ...session }: Session, transcript: readonly Pick<Message, 'kind'>[]): boolean {
    if (metadata?.lifecycleState === 'archived' || isAgentAtWork({ metadata, ...session })) return false;
    // An agent may note that it has begun.
    return transcript.every(({ kind }) => kind === 'agent-event');
}

const PATIENCE_MS = 10_000;

/** The same by what the relay knows now. "unknown" where it does not tell in time, "unlisted" where it lacks the session. */
export async function lookWhetherUnused(sessionId: string): Promise<'unused' | 'used' | 'unlisted' | 'unknown'> {
    const isCurrent = await Promise.race([
        engineAccess().bringUpToDate(sessionId),
        delay(PATIENCE_MS).then(() => false),
    ]);
    const { sessions, sessionMessages } = storage.getState();
    const session = ownEntry(sessions, sessionId);
    if (!isCurrent) return 'unknown';
    if (!session) return 'unlisted';
    return isUnused(session, ownEntry(sessionMessages, sessionId)?.messages ?? []) ? 'unused' : 'used';
}
