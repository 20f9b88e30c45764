/*
 * Puts the friends list on its route, without any parameters.
 */
import { Friends } from '@/components/social/Friends';

export default function FriendsScreen() {
    return <Friends />;
}
