import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';
import { refreshSessionData } from '../lifecycle/sessionRefresh';

/**
 * A relay that was restored from a copy counts on from there. To who has seen more, its news look old: the app would be
 * deaf to them until it starts again.
 */

/** Versions only rise, so one below what was held before the list was asked for tells of such a relay. */
export function hasLowerVersion<Key extends string>(
    listed: { readonly [Version in Key]?: number },
    before: { readonly [Version in Key]?: number } | undefined,
    versions: readonly Key[],
): boolean {
    return versions.some((version) => (listed[version] ?? Number.POSITIVE_INFINITY) < (before?.[version] ?? 0));
}

/**
 * From here on the relay's word counts for these sessions, whatever its number; until it comes they show as they were.
 * Drafts and what waits to be sent are this device's own, and stay.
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
 * Brings the transcripts that somebody has opened, once the sessions are there again. That of an agent at work tells
 * whether it has finished.
 */
export function reloadTranscripts(engine: EngineContext, ids: readonly string[]): void {
    const { sessions } = engine.storage.getState();
    for (const id of ids) {
        if (engine.streams.get(id)?.wasOpened || ownEntry(sessions, id)?.thinking) refreshSessionData(engine, id);
    }
}
