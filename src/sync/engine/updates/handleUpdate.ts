/*
 * Checks each update that the relay pushes and hands it to the code for its kind. `receiveUpdate`
 * starts the work without waiting, `handleUpdate` validates and catches failures, and
 * `applyUpdate` chooses the handler. Some kinds are written to the store directly, others only
 * have a list fetched again. Updates do not wait for each other here, so a slow one may be applied
 * after a later one, and handlers have to compare versions or times.
 */
import { log } from '@/log';
import { feedCursorCounter } from '@/wire/feed';
import { addFeedItem } from '../collections/feed';
import type { EngineContext } from '../engineContext';
import { handleUpdateAccount } from './accountUpdates';
import { type ApiUpdateContainer, ApiUpdateContainerSchema } from './apiTypes';
import { handleDeleteArtifact, handleNewArtifact, handleUpdateArtifact } from './artifactUpdates';
import { handleDeleteMachine, handleNewMachine, handleUpdateMachine } from './machineUpdates';
import { handleNewMessage } from './messageUpdates';
import { handleDeleteSession, handleUpdateSession } from './sessionUpdates';

/**
 * Only the promises are chained, not the work. If one update takes 50 ms and the next 10 ms, the
 * second is applied first, but `updatesApplied` settles after both.
 */
export function receiveUpdate(engine: EngineContext, payload: unknown): void {
    const earlier = engine.updatesApplied;
    const applied = handleUpdate(engine, payload);
    // `handleUpdate` catches what a handler throws, so one failed update does not make the whole
    // chain reject.
    engine.updatesApplied = earlier.then(() => applied);
}

/** Puts an update from the relay into the store. A failure costs only this one update, and never the app. */
export async function handleUpdate(engine: EngineContext, payload: unknown): Promise<void> {
    const parsed = ApiUpdateContainerSchema.safeParse(payload);
    if (!parsed.success) {
        console.error('❌ Sync: Invalid update received:', parsed.error.message);
        return;
    }
    console.log(`🔄 Sync: Validated update type: ${parsed.data.body.t}`);
    try {
        // Without the await, a rejection from an asynchronous handler would get past this catch.
        await applyUpdate(engine, parsed.data);
    } catch (error) {
        console.error(`❌ Sync: Failed to apply an update of type ${parsed.data.body.t}:`, error);
    }
}

/**
 * Handlers that depend on order or time get the container as their stamp. The promise of a handler
 * is returned, so that its failure reaches `handleUpdate`.
 */
async function applyUpdate(engine: EngineContext, update: ApiUpdateContainer): Promise<void> {
    const { body } = update;
    const { loops } = engine;
    switch (body.t) {
        case 'new-message':
            return handleNewMessage(engine, body, update);
        case 'new-session':
            log.log('🆕 New session update received');
            return loops.sessions.invalidate();
        case 'update-session':
            return handleUpdateSession(engine, body, update);
        case 'delete-session':
            return handleDeleteSession(engine, body.sid);
        case 'new-project':
        case 'update-project':
        case 'delete-project':
            log.log(`📁 ${body.t} update received`);
            loops.projects.invalidate();
            // The deleted project's sessions belong to no project now.
            if (body.t === 'delete-project') loops.sessions.invalidate();
            return;
        case 'update-account':
            return handleUpdateAccount(engine, body, update);
        case 'new-machine':
            // The machine handlers read a record, and some wait for decryption before they write
            // it back. Signs of life take the same lock, as their change would otherwise be lost
            // in between.
            return engine.machineNews.inLock(() => handleNewMachine(engine, body, update));
        case 'update-machine':
            return engine.machineNews.inLock(() => handleUpdateMachine(engine, body, update));
        case 'delete-machine':
            return engine.machineNews.inLock(() => handleDeleteMachine(engine, body.machineId));
        case 'relationship-updated':
            log.log('👥 Received relationship-updated update');
            // The store shows the new relationship at once, and the three lists are then fetched
            // to catch up with it.
            engine.storage.getState().applyRelationshipUpdate(body);
            loops.friends.invalidate();
            loops.friendRequests.invalidate();
            return loops.feed.invalidate();
        case 'new-artifact':
            return handleNewArtifact(engine, body);
        case 'update-artifact':
            return handleUpdateArtifact(engine, body, update);
        case 'delete-artifact':
            return handleDeleteArtifact(engine, body.artifactId);
        case 'new-feed-post': {
            // The tag belongs to the update and not to the entry. `counter` is not sent, but
            // worked out from the entry's cursor.
            const { t: _, ...entry } = body;
            return addFeedItem(engine, { ...entry, counter: feedCursorCounter(entry.cursor) });
        }
        case 'kv-batch-update':
            // The kind is known and passes the schema, but changes nothing in the store.
            return;
        default:
            // This does not compile if a kind that the schema accepts has no case above.
            body satisfies never;
    }
}
