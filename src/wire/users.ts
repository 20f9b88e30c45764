import { z } from 'zod';
import { number, optionalNumber, optionalText, text, words } from './fields';

/** The relationship of another user to this account. */
const RelationshipStatusSchema = z.enum([
    'none',
    /** This account has asked the other user, who has not answered yet. */
    'requested',
    /** The other user has asked, and waits for this account's answer. */
    'pending',
    'friend',
    'rejected',
]);
export type RelationshipStatus = z.infer<typeof RelationshipStatusSchema>;

export const UserProfileSchema = z.object({
    id: text,
    firstName: words,
    lastName: words.nullable(),
    avatar: z
        .object({
            path: text,
            url: text,
            width: optionalNumber,
            height: optionalNumber,
            thumbhash: optionalText,
        })
        .nullable(),
    username: words,
    bio: words.nullable(),
    status: RelationshipStatusSchema,
});
export type UserProfile = z.infer<typeof UserProfileSchema>;

/** The relay tells both users of each change between them. */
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

export const isFriend = (status: RelationshipStatus) => status === 'friend';
export const isPendingRequest = (status: RelationshipStatus) => status === 'pending';
export const isRequested = (status: RelationshipStatus) => status === 'requested';

export function getDisplayName(user: Pick<UserProfile, 'firstName' | 'lastName' | 'username'>): string {
    return [user.firstName, user.lastName].filter(Boolean).join(' ') || user.username;
}
