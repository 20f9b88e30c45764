import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';
import { refreshSessionData } from '../lifecycle/sessionRefresh';

/**
 * A relay that was restored from a backup goes on with the backup's numbers and versions. To a device that has seen
 * higher ones its updates look old, and would be ignored until the app starts again.
 */

/**
 * Whether a listed version is lower than the one that was held before the list was requested. Versions only rise, so a
 * lower one means that the relay was restored from a backup.
 */
export function hasLowerVersion<Key extends string>(
    listed: { readonly [Version in Key]?: number },
    before: { readonly [Version in Key]?: number } | undefined,
    versions: readonly Key[],
): boolean {
    return versions.some((version) => (listed[version] ?? Number.POSITIVE_INFINITY) < (before?.[version] ?? 0));
}

/**
 * Forgets the versions and transcripts of these sessions, so that whatever the relay sends next counts. Until then the
 * sessions show as they were. Drafts and unsent messages exist only on this device, and stay.
 */
export function restartSessions(engine: EngineContext, ids: readonly string[]): void {
    if (ids.length === 0) return;
    log.log(`⏪ The relay has gone back in ${ids.length} sessions: taking them anew`);
    const { account, avatars, preloader, streams, unsentMessages, storage } = engine;
    for (const id of ids) {
        account?.encryption.removeSessionEncryption(id);
        avatars.cancel(id);
        preloader.cancel(id);
        unsentMessages.showAgain(id);
        const wasOpened = streams.get(id)?.wasOpened === true;
        streams.delete(id);
        streams.of(id).wasOpened = wasOpened;
    }
    storage.getState().restartSessions(ids);
}

/**
 * Loads transcripts again once their sessions are back: those that the user has opened, and those of working agents,
 * which tell whether the agent has finished.
 */
export function reloadTranscripts(engine: EngineContext, ids: readonly string[]): void {
    const { sessions } = engine.storage.getState();
    for (const id of ids) {
        if (engine.streams.get(id)?.wasOpened || ownEntry(sessions, id)?.thinking) refreshSessionData(engine, id);
    }
}
