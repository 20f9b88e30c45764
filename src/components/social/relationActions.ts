/*
 * Lists the action rows that a user's page offers for each relation, with text, icon, colour and
 * the `kind` of action that a press runs. Accepting has the kind `request` too, since sending a
 * request to somebody who has already asked accepts theirs.
 */
import type { RelationshipStatus } from '@/wire/users';

const [RED, GREEN, ORANGE, BLUE] = ['#FF3B30', '#34C759', '#FF9500', '#007AFF'];

const request = {
    kind: 'request',
    title: 'friends.requestFriendship',
    icon: 'person-add-outline',
    color: BLUE,
} as const;

/** What can be done about a user, by how they stand to this account. */
export const relationActions = {
    none: [request],
    rejected: [request],
    pending: [
        { kind: 'request', title: 'friends.acceptRequest', icon: 'checkmark-circle-outline', color: GREEN },
        { kind: 'removal', title: 'friends.denyRequest', icon: 'close-circle-outline', color: RED },
    ],
    requested: [{ kind: 'removal', title: 'friends.cancelRequest', icon: 'close-outline', color: ORANGE }],
    friend: [{ kind: 'removal', title: 'friends.removeFriend', icon: 'person-remove-outline', color: RED }],
} as const satisfies Record<RelationshipStatus, unknown>;
