import { LINE_PATIENCE_MS } from '@/sync/ops/callAnswers';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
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
