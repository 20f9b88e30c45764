import { engineAccess } from '@/sync/engineAccess';
import { LINE_PATIENCE_MS } from '@/sync/ops/callAnswers';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { isAgentAtWork } from '@/sync/sessions/sessionState';
import { untilOnline } from '@/sync/storage/signOfLife';
import { t } from '@/text/t';
import { whilePatient } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import { JorviError } from '@/utils/errors/jorviError';

/** Waits for a missing connection as long as a person would, who has just pressed. Fails with words for them. */
export async function connected(): Promise<void> {
    await apiSocket.connectedWithin(LINE_PATIENCE_MS).catch((error) => {
        throw new JorviError(errorMessage(error), false);
    });
}

/** Learns how the sessions are now, or fails. Only its own sign of life tells that an agent works. */
async function catchUp(sessionId: string): Promise<void> {
    await connected();
    let isListed = false;
    const listing = engineAccess()
        .refreshSessions()
        .then(() => {
            isListed = true;
        });
    await Promise.all([whilePatient(listing), untilOnline(sessionId, { sign: isAgentAtWork })]);
    if (!isListed) throw new JorviError(t('modals.serverUnreachable'), false);
}

/** The same where the phone has no line, as when it was just taken out: it then shows what it knew hours ago. */
export async function catchUpAfterSleep(sessionId: string): Promise<void> {
    const hasLine = await apiSocket.connectedWithin(0).then(
        () => true,
        () => false,
    );
    if (!hasLine) await catchUp(sessionId);
}

/** A phone that slept behind a question has missed what went on. */
const LONG_STANDING_MS = 30_000;

/** The same after a question, which may stand for hours while the agent goes on working. */
export async function catchUpAfterQuestion(sessionId: string, askedAt: number): Promise<void> {
    if (Date.now() - askedAt > LONG_STANDING_MS) await catchUp(sessionId);
}
