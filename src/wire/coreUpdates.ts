import { z } from 'zod';
import { ApiMessageSchema } from './messages';

/** The updates that the relay pushes about messages, sessions and computers. Every `value` is base64 ciphertext. */

export const VersionedEncryptedValueSchema = z.object({ version: z.number(), value: z.string() });
export type VersionedEncryptedValue = z.infer<typeof VersionedEncryptedValueSchema>;

export const VersionedMachineEncryptedValueSchema = z.object({ version: z.number(), value: z.string() });

/** Null stands for no agent state, which is not the same as an update without one. */
export const VersionedNullableEncryptedValueSchema = z.object({ version: z.number(), value: z.string().nullable() });
export type VersionedNullableEncryptedValue = z.infer<typeof VersionedNullableEncryptedValueSchema>;

export const UpdateNewMessageBodySchema = z.object({
    t: z.literal('new-message'),
    sid: z.string(),
    message: ApiMessageSchema,
});

export const UpdateSessionBodySchema = z.object({
    t: z.literal('update-session'),
    id: z.string(),
    metadata: VersionedEncryptedValueSchema.nullish(),
    agentState: VersionedNullableEncryptedValueSchema.nullish(),
});

export const UpdateMachineBodySchema = z.object({
    t: z.literal('update-machine'),
    machineId: z.string(),
    metadata: VersionedMachineEncryptedValueSchema.nullish(),
    daemonState: VersionedMachineEncryptedValueSchema.nullish(),
    active: z.boolean().optional(),
    activeAt: z.number().optional(),
});

export const CoreUpdateBodySchema = z.discriminatedUnion('t', [
    UpdateNewMessageBodySchema,
    UpdateSessionBodySchema,
    UpdateMachineBodySchema,
]);
export type CoreUpdateBody = z.infer<typeof CoreUpdateBodySchema>;

export const CoreUpdateContainerSchema = z.object({
    id: z.string(),
    seq: z.number(),
    body: CoreUpdateBodySchema,
    createdAt: z.number(),
});
export type CoreUpdateContainer = z.infer<typeof CoreUpdateContainerSchema>;

// The names under which the relay's interface speaks of the same records.
export const ApiUpdateNewMessageSchema = UpdateNewMessageBodySchema;
export const ApiUpdateSessionStateSchema = UpdateSessionBodySchema;
export const ApiUpdateMachineStateSchema = UpdateMachineBodySchema;
/** The new-message body alone, not the union. */
export const UpdateBodySchema = UpdateNewMessageBodySchema;
export const UpdateSchema = CoreUpdateContainerSchema;
