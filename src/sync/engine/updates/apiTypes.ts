/*
 * Describes with Zod schemas what may arrive from the relay, and derives the static types from
 * them. Stored changes come in a container whose `body` is told apart by `t`, while passing
 * signals are told apart by `type` and come without a container. A missing required field or an
 * unknown tag fails the whole parse, so handlers see only complete bodies. Fields that may be
 * absent or null are the exception, and there the handlers have to tell the two apart.
 */
import { z } from 'zod';
import {
    ApiUpdateMachineStateSchema,
    ApiUpdateNewMessageSchema,
    ApiUpdateSessionStateSchema as SessionStateSchema,
} from '@/wire/coreUpdates';
import { FeedEntrySchema } from '@/wire/feed';
import { flag, nullableText, nullishText, number, optionalNumber, optionalText, text, words } from '@/wire/fields';
import { sessionAvatarDescriptorSchema, sessionAvatarRevisionSchema } from '@/wire/sessionAvatar';
import { RelationshipUpdatedEventSchema } from '@/wire/users';
import { GitHubProfileSchema, ImageRefSchema } from '../../storage/profile';

/** What the relay pushes. Ciphertexts are base64. */

export { ApiMessageSchema } from '@/wire/messages';
export { ApiUpdateMachineStateSchema, ApiUpdateNewMessageSchema };

/** A picture that cannot be read must not cost the rest of the update. */
const avatarFields = {
    avatar: sessionAvatarDescriptorSchema.nullish().catch(undefined),
    avatarVersion: sessionAvatarRevisionSchema.optional().catch(undefined),
};

/**
 * Names the session but brings neither its metadata nor a key, so no record can be built from it.
 * `applyUpdate` has the session list fetched instead.
 */
export const ApiUpdateNewSessionSchema = z.object({
    t: z.literal('new-session'),
    id: text,
    ...avatarFields,
    projectId: nullishText,
    createdAt: number,
    updatedAt: number,
});

/**
 * The session's id is called `sid` here, but `id` in `new-session` and `update-session`.
 */
export const ApiDeleteSessionSchema = z.object({ t: z.literal('delete-session'), sid: text });

/** Null removes the session's project or picture. An absent key changes nothing. */
export const ApiUpdateSessionStateSchema = SessionStateSchema.extend({ ...avatarFields, projectId: nullishText });

/**
 * Apart from the tag and `id`, every part may be absent or null. The settings carry their own
 * version beside the value, so even a null value can be placed in order.
 */
export const ApiUpdateAccountSchema = z.object({
    t: z.literal('update-account'),
    id: text,
    settings: z.object({ value: nullishText, version: number }).nullish(),
    firstName: words.nullish(),
    lastName: words.nullish(),
    avatar: ImageRefSchema.nullish(),
    github: GitHubProfileSchema.nullish(),
});

/**
 * Metadata and daemon state have separate versions, because `update-machine` may change one
 * without the other. `handleNewMachine` compares `dataEncryptionKey` with the key it knows, to
 * notice that a computer was paired again.
 */
export const ApiUpdateNewMachineSchema = z.object({
    t: z.literal('new-machine'),
    machineId: text,
    seq: number,
    metadata: text,
    metadataVersion: number,
    daemonState: nullishText,
    daemonStateVersion: number,
    dataEncryptionKey: nullishText,
    active: flag,
    activeAt: number,
    createdAt: number,
    updatedAt: number,
});

export const ApiDeleteMachineSchema = z.object({ t: z.literal('delete-machine'), machineId: text });

/**
 * The three project kinds carry just the id. Each of them makes the project list be fetched again,
 * so there is no content here that could be out of date.
 */
export const ApiNewProjectSchema = z.object({ t: z.literal('new-project'), projectId: text });
export const ApiUpdateProjectSchema = z.object({ t: z.literal('update-project'), projectId: text });
export const ApiDeleteProjectSchema = z.object({ t: z.literal('delete-project'), projectId: text });

/**
 * The header and the key are required, since the header cannot be opened without the key. The body
 * may be missing, and `handleNewArtifact` opens it only if both `body` and `bodyVersion` have
 * come.
 */
export const ApiNewArtifactSchema = z.object({
    t: z.literal('new-artifact'),
    artifactId: text,
    header: text,
    headerVersion: number,
    body: optionalText,
    bodyVersion: optionalNumber,
    dataEncryptionKey: text,
    seq: number,
    createdAt: number,
    updatedAt: number,
});

/**
 * A value and its version come together or not at all, so a handler can always compare versions
 * before it replaces a value. An absent part has not changed; null is rejected.
 */
const changedPart = z.object({ value: text, version: number }).optional();

/**
 * Carries neither `seq` nor a time of its own. `handleUpdateArtifact` takes both from the
 * container.
 */
export const ApiUpdateArtifactSchema = z.object({
    t: z.literal('update-artifact'),
    artifactId: text,
    header: changedPart,
    body: changedPart,
});

export const ApiDeleteArtifactSchema = z.object({ t: z.literal('delete-artifact'), artifactId: text });

export const ApiRelationshipUpdatedSchema = RelationshipUpdatedEventSchema.extend({
    t: z.literal('relationship-updated'),
});

/**
 * The tag lies among the entry's own fields, so `applyUpdate` takes it off before it passes the
 * entry on.
 */
export const ApiNewFeedPostSchema = FeedEntrySchema.extend({ t: z.literal('new-feed-post') });

export const ApiKvBatchUpdateSchema = z.object({
    t: z.literal('kv-batch-update'),
    changes: z.array(z.object({ key: text, value: nullableText, version: number })),
});

/**
 * Zod picks the one schema whose literal equals `t`, so the order of this list has no effect, and
 * an error tells only of the fields of that kind.
 */
export const ApiUpdateSchema = z.discriminatedUnion('t', [
    ApiUpdateNewMessageSchema,
    ApiUpdateNewSessionSchema,
    ApiDeleteSessionSchema,
    ApiUpdateSessionStateSchema,
    ApiUpdateAccountSchema,
    ApiUpdateMachineStateSchema,
    ApiUpdateNewMachineSchema,
    ApiDeleteMachineSchema,
    ApiNewProjectSchema,
    ApiUpdateProjectSchema,
    ApiDeleteProjectSchema,
    ApiNewArtifactSchema,
    ApiUpdateArtifactSchema,
    ApiDeleteArtifactSchema,
    ApiRelationshipUpdatedSchema,
    ApiNewFeedPostSchema,
    ApiKvBatchUpdateSchema,
]);
export type ApiUpdate = z.infer<typeof ApiUpdateSchema>;
/** The body of an update of this kind. */
export type ApiUpdateOf<Kind extends ApiUpdate['t']> = Extract<ApiUpdate, { t: Kind }>;

/** One change of what the relay keeps for the account. `seq` is its place in the account's stream of changes. */
export const ApiUpdateContainerSchema = z.object({ id: text, seq: number, body: ApiUpdateSchema, createdAt: number });
export type ApiUpdateContainer = z.infer<typeof ApiUpdateContainerSchema>;
/**
 * What handlers need besides the body: `seq` puts changes in order, `createdAt` dates them. The
 * whole container fits this type, so `applyUpdate` passes it as it is.
 */
export type UpdateStamp = Pick<ApiUpdateContainer, 'seq' | 'createdAt'>;

/**
 * `thinking` has no default, because `flushActivityUpdates` takes the change from true to false as
 * the end of a turn.
 */
export const ApiEphemeralActivityUpdateSchema = z.object({
    type: z.literal('activity'),
    id: text,
    active: flag,
    activeAt: number,
    thinking: flag,
});
export type ApiEphemeralActivityUpdate = z.infer<typeof ApiEphemeralActivityUpdateSchema>;

/**
 * Nothing is done with usage or session events, but their schemas have to be in the union:
 * otherwise `handleEphemeralUpdate` would log each of them as invalid.
 */
export const ApiEphemeralUsageUpdateSchema = z.object({
    type: z.literal('usage'),
    id: text,
    key: text,
    timestamp: number,
    tokens: z.object({ total: number, input: number, output: number, cache_creation: number, cache_read: number }),
    cost: z.object({ total: number, input: number, output: number }),
});

/**
 * Here `id` names a computer, not a session, and there is no `thinking`.
 */
export const ApiEphemeralMachineActivityUpdateSchema = z.object({
    type: z.literal('machine-activity'),
    id: text,
    active: flag,
    activeAt: number,
});

export const ApiEphemeralSessionEventUpdateSchema = z.object({
    type: z.literal('session-event'),
    sessionId: text,
    kind: z.enum(['done', 'permission', 'question']),
    title: text,
    body: text,
    timestamp: number,
});

/** What the relay sends only to connected clients, and does not store. */
export const ApiEphemeralUpdateSchema = z.discriminatedUnion('type', [
    ApiEphemeralActivityUpdateSchema,
    ApiEphemeralUsageUpdateSchema,
    ApiEphemeralMachineActivityUpdateSchema,
    ApiEphemeralSessionEventUpdateSchema,
]);
