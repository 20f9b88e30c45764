/*
 * Checks records about other users and turns a profile into the name to show. One status schema
 * serves both profiles and relationship events, so the three predicates work on the status of
 * either. Keys that the schemas do not declare are dropped on parsing.
 */
import { z } from 'zod';
import { nullableText, number, optionalNumber, optionalText, text } from './fields';

/** How another user stands to the account, as the account sees it. */
export const RelationshipStatusSchema = z.enum([
    'none',
    /** The account has asked and waits for the answer. */
    'requested',
    /** The other user has asked and waits for the account's answer. */
    'pending',
    'friend',
    'rejected',
]);
export type RelationshipStatus = z.infer<typeof RelationshipStatusSchema>;

export const UserProfileSchema = z.object({
    id: text,
    firstName: text,
    lastName: nullableText,
    avatar: z
        .object({
            path: text,
            url: text,
            width: optionalNumber,
            height: optionalNumber,
            thumbhash: optionalText,
        })
        .nullable(),
    username: text,
    bio: nullableText,
    status: RelationshipStatusSchema,
});
export type UserProfile = z.infer<typeof UserProfileSchema>;

/**
 * Both profiles may be absent, but not null. Code that handles the event can count on the two ids
 * alone to tell who is meant.
 */
export const RelationshipUpdatedEventSchema = z.object({
    fromUserId: text,
    toUserId: text,
    status: RelationshipStatusSchema,
    action: z.enum(['created', 'updated', 'deleted']),
    fromUser: UserProfileSchema.optional(),
    toUser: UserProfileSchema.optional(),
    timestamp: number,
});
export type RelationshipUpdatedEvent = z.infer<typeof RelationshipUpdatedEventSchema>;

export const UserResponseSchema = z.object({ user: UserProfileSchema });
export const FriendsResponseSchema = z.object({ friends: z.array(UserProfileSchema) });
export const UsersSearchResponseSchema = z.object({ users: z.array(UserProfileSchema) });

export const isFriend = (status: RelationshipStatus) => status === 'friend';
export const isPendingRequest = (status: RelationshipStatus) => status === 'pending';
export const isRequested = (status: RelationshipStatus) => status === 'requested';

/**
 * Null and empty names are filtered out before joining, so no stray space appears: "Ada" and null
 * give "Ada". If both are empty, the joined text is '' and `||` moves on to the username, where
 * `??` would keep the ''.
 */
export function getDisplayName(user: Pick<UserProfile, 'firstName' | 'lastName' | 'username'>): string {
    return [user.firstName, user.lastName].filter(Boolean).join(' ') || user.username;
}
