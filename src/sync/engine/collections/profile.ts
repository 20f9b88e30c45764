/*
 * Loads the profile of the signed-in account and replaces the one in the store. An error of the
 * request is passed on to the caller, and the store then keeps what it had.
 */
import { attemptRelayCall } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import { profileParse } from '../../storage/profile';
import type { EngineContext } from '../engineContext';

export async function fetchProfile(engine: EngineContext): Promise<void> {
    if (!engine.account) return;
    const profile = await attemptRelayCall(getServerUrl(), engine.account.credentials, {
        path: '/v1/account/profile',
        contentType: true,
        failure: 'Failed to fetch profile',
        read: async (response) => profileParse(await response.json()),
    });
    const { id, timestamp, avatar, github } = profile;
    // Logs only whether a picture and a GitHub link exist, not what they hold.
    console.log('profile', JSON.stringify({ id, timestamp, hasAvatar: !!avatar, hasGitHub: !!github }));
    engine.storage.getState().applyProfile(profile);
}
