import { log } from '@/log';
import { getFriendsList } from '../../relay/resources/apiFriends';
import type { EngineContext } from '../engineContext';

/** Fetches everybody who has a relationship with the account. Open friend requests are among them. */
export async function fetchFriends(engine: EngineContext): Promise<void> {
    if (!engine.account) return;
    try {
        log.log('👥 Fetching friends list...');
        const { friends: before } = engine.storage.getState();
        const listed = await getFriendsList(engine.account.credentials);
        const { friends: held, applyFriends } = engine.storage.getState();
        // Somebody who was removed during the request does not return with its answer.
        const friends = listed.filter(({ id }) => held[id] || !before[id]);
        applyFriends(friends);
        log.log(`👥 fetchFriends completed - processed ${friends.length} friends`);
    } catch (error) {
        console.error('Failed to fetch friends:', error);
    }
}
