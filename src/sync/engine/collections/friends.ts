import { log } from '@/log';
import { getFriendsList } from '../../relay/resources/apiFriends';
import type { EngineContext } from '../engineContext';

/** Brings everybody in a relation with the account: open requests are among them. */
export async function fetchFriends(engine: EngineContext): Promise<void> {
    if (!engine.account) return;
    try {
        log.log('👥 Fetching friends list...');
        const { friends: before } = engine.storage.getState();
        const listed = await getFriendsList(engine.account.credentials);
        const { friends: held, applyFriends } = engine.storage.getState();
        // Whoever has gone meanwhile stays away.
        const friends = listed.filter(({ id }) => held[id] || !before[id]);
        applyFriends(friends);
        log.log(`👥 fetchFriends completed - processed ${friends.length} friends`);
    } catch (error) {
        console.error('Failed to fetch friends:', error);
    }
}
