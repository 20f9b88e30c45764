import { z } from 'zod';
import { readRecord } from '@/wire/readRecord';
import { type UserProfile, UserProfileSchema } from '@/wire/users';
import type { HttpAnswer } from '../httpAnswer';
import { callRelay, type RelayAccount, type RelayCall } from '../relayCall';

type Patience = Pick<RelayCall<unknown>, 'impatient' | 'attempts'>;

const UserResponseSchema = z.object({ user: UserProfileSchema });
const FriendsResponseSchema = z.object({ friends: z.array(UserProfileSchema) });
const UsersResponseSchema = z.object({ users: z.array(UserProfileSchema) });

export function getFriendsList(account: RelayAccount): Promise<UserProfile[]> {
    return callRelay(account, {
        path: '/v1/friends',
        failure: 'Failed to get friends list',
        read: async (response) =>
            (await readAs(FriendsResponseSchema, response, 'Failed to parse friends list:'))?.friends ?? [],
    });
}

/** Null when there is no such user. */
export function getUserProfile(
    account: RelayAccount,
    userId: string,
    patience: Patience = {},
): Promise<UserProfile | null> {
    return callRelay(account, {
        path: `/v1/user/${encodeURIComponent(userId)}`,
        failure: 'Failed to get user profile',
        ...patience,
        missing: () => null,
        read: readUser('Failed to parse user response:'),
    });
}

/** The profiles that exist, in the order of the ids. */
export async function getUserProfiles(account: RelayAccount, userIds: string[]): Promise<UserProfile[]> {
    const profiles = await Promise.all(userIds.map((userId) => getUserProfile(account, userId)));
    return profiles.filter((profile) => profile !== null);
}

export function searchUsersByUsername(
    account: RelayAccount,
    query: string,
    patience: Patience = {},
): Promise<UserProfile[]> {
    return callRelay(account, {
        path: `/v1/user/search?${new URLSearchParams({ query })}`,
        failure: 'Failed to search users',
        ...patience,
        missing: () => [],
        read: async (response) =>
            (await readAs(UsersResponseSchema, response, 'Failed to parse search response:'))?.users ?? [],
    });
}

/** Sends a friend request, or accepts one that the user has sent. Null when the relay refuses the relation. */
export function sendFriendRequest(account: RelayAccount, userId: string): Promise<UserProfile | null> {
    return changeRelation(account, userId, 'add');
}

/** Ends a friendship, refuses a request or withdraws one. */
export function removeFriend(account: RelayAccount, userId: string): Promise<UserProfile | null> {
    return changeRelation(account, userId, 'remove');
}

function changeRelation(account: RelayAccount, uid: string, change: 'add' | 'remove'): Promise<UserProfile | null> {
    return callRelay(account, {
        method: 'POST',
        path: `/v1/friends/${change}`,
        body: { uid },
        failure: `Failed to ${change} friend`,
        impatient: true,
        missing: () => null,
        read: readUser(`Failed to parse ${change} friend response:`),
    });
}

const readUser = (complaint: string) => async (response: HttpAnswer) =>
    (await readAs(UserResponseSchema, response, complaint))?.user ?? null;

/**
 * Returns null and logs an error if the answer has an unexpected shape: asking again would not change that. In a list,
 * one unreadable person does not cost the others.
 */
async function readAs<T>(schema: z.ZodType<T>, response: HttpAnswer, complaint: string): Promise<T | null> {
    const parsed = readRecord(schema, await response.json());
    if (parsed.success) return parsed.data;
    console.error(complaint, parsed.error.message);
    return null;
}
