import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { type ForkOptions, forkAndSpawn, type SessionForkSource } from '@/sync/ops/conversations';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import type { Session } from '@/sync/records';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { machineOf } from '@/sync/storage/machineOf';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { t } from '@/text/t';
import { JorviError } from '@/utils/errors/jorviError';

export function canForkSession(state: StorageState, session: Session): boolean {
    const machine = machineOf(state, session);
    return (
        state.settings.expResumeSession &&
        !isKezMetadata(session.metadata) &&
        machine !== null &&
        isMachineOnline(machine) &&
        getSessionForkSource(session) !== null
    );
}

/** Starts a new session with all that the agent knows in this one, and gives its id. */
export function forkSession(session: Session): Promise<string> {
    const source = canForkSession(storage.getState(), session) ? getSessionForkSource(session) : null;
    if (!source) throw new JorviError(t('session.forkErrorMissingMetadata'), false);
    return copySession(source);
}

/** Starts a new session with a copy of the conversation, which `options` can end at an earlier point. */
export async function copySession(source: SessionForkSource, options?: ForkOptions): Promise<string> {
    const result = await forkAndSpawn(source, options);
    if (result.type === 'success') return result.sessionId;
    throw new JorviError(result.type === 'error' ? result.errorMessage : t('session.forkErrorGeneric'), false);
}
