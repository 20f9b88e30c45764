import { z } from 'zod';
import { nullableText, number, optionalFlag, optionalNumber, text } from './fields';
import { ApiMessageSchema } from './messages';

/** The updates that the relay pushes about messages, sessions and computers. Every `value` is base64 ciphertext. */

export const VersionedEncryptedValueSchema = z.object({ version: number, value: text });

export const VersionedMachineEncryptedValueSchema = VersionedEncryptedValueSchema;

/** Null means that there is no agent state. An update without this member says nothing about it. */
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

// The same schemas, under the names that the relay's interface uses.
export const ApiUpdateNewMessageSchema = UpdateNewMessageBodySchema;
export const ApiUpdateSessionStateSchema = UpdateSessionBodySchema;
export const ApiUpdateMachineStateSchema = UpdateMachineBodySchema;
/** Only the body of a new message, not the union of all updates. */
export const UpdateBodySchema = UpdateNewMessageBodySchema;
export const UpdateSchema = CoreUpdateContainerSchema;
