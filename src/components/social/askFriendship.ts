import { Modal } from '@/modal/Modal';
import { sendFriendRequest } from '@/sync/relay/resources/apiFriends';
import { sync } from '@/sync/sync';
import { trackFriendsConnect } from '@/sync/track';
import { t } from '@/text/t';
import type { UserProfile } from '@/wire/users';

/**
 * Sends a request, or accepts the one of a user who has sent one. If the relay allows neither, the person is told why,
 * and the result is null.
 */
export async function askFriendship(userId: string): Promise<UserProfile | null> {
    const credentials = sync.getCredentials();
    if (!credentials) return null;
    const user = await sendFriendRequest(credentials, userId);
    if (user) trackFriendsConnect();
    else Modal.alert(t('friends.bothMustHaveGithub'));
    return user;
}
