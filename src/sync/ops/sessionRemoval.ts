import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { HttpAnswer } from '../relay/httpAnswer';
import { apiSocket } from '../relay/socket/apiSocket';
import { sessionOf } from '../storage/sessionOf';
import type { Outcome } from './callAnswers';
import { metadataOf } from './sessionMetadata';

export async function sessionArchive(sessionId: string): Promise<Outcome> {
    const session = sessionOf(sessionId);
    // A running bot can only be archived by its own machine.
    if (session?.active && session.metadata?.bot) {
        return { success: false, message: 'Connect to the bot’s machine to archive it.' };
    }
    return removal(`/v1/sessions/${sessionId}/archive`, 'POST', async (response) => {
        if (!response.ok) throw new Error(`Server error: ${response.status}`);
    });
}

export async function sessionDelete(sessionId: string): Promise<Outcome> {
    if (metadataOf(sessionId)?.bot) {
        return { success: false, message: 'A bot keeps one continuous conversation. Archive the bot instead.' };
    }
    return removal(`/v1/sessions/${sessionId}`, 'DELETE', async (response) => {
        if (!response.ok) throw new Error((await response.text()) || 'Failed to delete session');
        // Throws unless the answer is JSON: the web page of a gateway in between does not confirm the deletion.
        await response.json();
    });
}

export function machineDelete(machineId: string): Promise<Outcome> {
    return removal(`/v1/machines/${machineId}`, 'DELETE', async (response) => {
        if (!response.ok) throw new Error((await response.text()) || 'Failed to delete machine');
    });
}

async function removal(
    path: string,
    method: 'POST' | 'DELETE',
    check: (response: HttpAnswer) => Promise<void>,
): Promise<Outcome> {
    try {
        // The platform's own error text for a failed request means nothing to a person.
        const response = await apiSocket.request(path, { method }).catch((cause) => {
            throw new Error(t('modals.serverUnreachable'), { cause });
        });
        await check(response);
        return { success: true };
    } catch (error) {
        return { success: false, message: errorMessage(error) };
    }
}
