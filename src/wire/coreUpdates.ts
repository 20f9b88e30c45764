import { z } from 'zod';
import { nullableText, number, optionalFlag, optionalNumber, text } from './fields';
import { ApiMessageSchema } from './messages';

/** The updates that the relay pushes about messages, sessions and computers. Every `value` is base64 ciphertext. */

export const VersionedEncryptedValueSchema = z.object({ version: number, value: text });

export const VersionedMachineEncryptedValueSchema = VersionedEncryptedValueSchema;

/** Null stands for no agent state, which is not the same as an update without one. */
export const VersionedNullableEncryptedValueSchema = z.object({ version: number, value: nullableText });

export const UpdateNewMessageBodySchema = z.object({
    t: z.literal('new-message'),
    sid: text,
    message: ApiMessageSchema,
});

export const UpdateSessionBodySchema = z.object({
    t: z.literal('update-session'),
    id: text,
    metadata: VersionedEncryptedValueSchema.nullish(),
    agentState: VersionedNullableEncryptedValueSchema.nullish(),
});

export const UpdateMachineBodySchema = z.object({
    t: z.literal('update-machine'),
    machineId: text,
    metadata: VersionedMachineEncryptedValueSchema.nullish(),
    daemonState: VersionedMachineEncryptedValueSchema.nullish(),
    active: optionalFlag,
    activeAt: optionalNumber,
});

export const CoreUpdateBodySchema = z.discriminatedUnion('t', [
    UpdateNewMessageBodySchema,
    UpdateSessionBodySchema,
    UpdateMachineBodySchema,
]);

export const CoreUpdateContainerSchema = z.object({
    id: text,
    seq: number,
    body: CoreUpdateBodySchema,
    createdAt: number,
});

// The names under which the relay's interface speaks of the same records.
export const ApiUpdateNewMessageSchema = UpdateNewMessageBodySchema;
export const ApiUpdateSessionStateSchema = UpdateSessionBodySchema;
export const ApiUpdateMachineStateSchema = UpdateMachineBodySchema;
/** The new-message body alone, not the union. */
export const UpdateBodySchema = UpdateNewMessageBodySchema;
export const UpdateSchema = CoreUpdateContainerSchema;
