import { engineAccess } from '@/sync/engineAccess';
import { LINE_PATIENCE_MS } from '@/sync/ops/callAnswers';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { isAgentAtWork } from '@/sync/sessions/sessionState';
import { untilOnline } from '@/sync/storage/signOfLife';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { whilePatient } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import { JorviError } from '@/utils/errors/jorviError';

/**
 * Waits for a connection as long as a person would who has just pressed a button. Throws an error with a text for them.
 */
export async function connected(): Promise<void> {
    await apiSocket.connectedWithin(LINE_PATIENCE_MS).catch((error) => {
        throw new JorviError(errorMessage(error), false);
    });
}

/**
 * Fetches the latest state of the sessions, and throws if that fails. Also waits for the agent's sign of life, because
 * nothing else tells whether it is at work. If the phone has slept meanwhile, what it learned is old again.
 */
async function catchUp(sessionId: string): Promise<void> {
    const startedAt = Date.now();
    await connected();
    let isListed = false;
    const listing = engineAccess()
        .refreshSessions()
        .then(() => {
            isListed = true;
        });
    await Promise.all([whilePatient(listing), untilOnline(sessionId, { sign: isAgentAtWork })]);
    const hasSlept = Date.now() - startedAt > PRESS_HOLDS_MS;
    if (!isListed || hasSlept) throw new JorviError(t('modals.serverUnreachable'), false);
}

/** An agent at work says so every few seconds. A connection that is newer than this may not have brought it yet. */
const NEW_LINE_MS = 4_000;

/**
 * Calls `catchUp` if the phone has no connection, for example because it was just taken out of a pocket: then it still
 * shows what it knew hours ago. With a new connection, this only waits until an agent at work would have said so.
 */
export async function catchUpAfterSleep(sessionId: string): Promise<void> {
    const startedAt = Date.now();
    const connectedAt = storage.getState().socketLastConnectedAt ?? 0;
    // If the phone's clock was set back, the wait must not get longer.
    const milliseconds = Math.min(connectedAt + NEW_LINE_MS - startedAt, NEW_LINE_MS);
    if (milliseconds > 0) await untilOnline(sessionId, { sign: isAgentAtWork, milliseconds });
    if (Date.now() - startedAt > PRESS_HOLDS_MS) throw new JorviError(t('modals.serverUnreachable'), false);
    const hasLine = await apiSocket.connectedWithin(0).then(
        () => true,
        () => false,
    );
    if (!hasLine) await catchUp(sessionId);
}

/**
 * No action waits this long before it acts. If more time has passed since the press, the phone has slept, and the press
 * no longer counts.
 */
export const PRESS_HOLDS_MS = 20_000;

/** If a question has stood for longer than this, the phone may have slept and missed what went on. */
const LONG_STANDING_MS = 30_000;

/** Calls `catchUp` after a question that has stood for long: the agent may have gone on working for hours. */
export async function catchUpAfterQuestion(sessionId: string, askedAt: number): Promise<void> {
    if (Date.now() - askedAt > LONG_STANDING_MS) await catchUp(sessionId);
}
