/*
 * Looks up the profiles of users that the store does not know yet. The given ids are narrowed down
 * to the unknown ones, fetched in parallel and stored in a single update, in which null stands for
 * a lookup that found nothing or failed.
 */
import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { UserProfile } from '@/wire/users';
import { getUserProfile } from '../../relay/resources/apiFriends';
import type { EngineContext } from '../engineContext';

/** Resolves once each of these users was looked up. One that was not found is not looked up again in this run. */
export async function assumeUsers(engine: EngineContext, ids: readonly string[]): Promise<void> {
    const { account } = engine;
    if (!account) return;
    const { users: known } = engine.storage.getState();
    // Only undefined counts as missing, so a stored null is skipped. For a, a and b with b known,
    // one request leaves, for a.
    const missing = [...new Set(ids)].filter((id) => ownEntry(known, id) === undefined);
    if (missing.length === 0) return;
    log.log(`👤 Fetching ${missing.length} missing users...`);

    const found: Record<string, UserProfile | null> = {};
    const lookUp = async (id: string) => {
        // Caught for each user, since a single rejection would make `Promise.all` reject and
        // nothing would be stored.
        try {
            found[id] = await getUserProfile(account.credentials, id);
        } catch (error) {
            console.error(`Failed to fetch user ${id}:`, error);
            found[id] = null;
        }
    };
    await Promise.all(missing.map(lookUp));

    engine.storage.getState().applyUsers(found);
    const foundCount = Object.values(found).filter((user) => user !== null).length;
    const notFoundCount = missing.length - foundCount;
    log.log(`👤 Applied ${missing.length} users to cache (${foundCount} found, ${notFoundCount} not found)`);
}
