/*
 * Puts the search for friends on the route that `AddFriendButton` opens.
 */
import { SearchFriends } from '@/components/social/SearchFriends';

export default function SearchFriendsScreen() {
    return <SearchFriends />;
}
