import { z } from 'zod';
import { filledText, number, optionalNumber, text } from './fields';

/** A project as the relay holds it. Its metadata and the preview of its picture are sealed. */
export const ProjectRecordSchema = z
    .object({
        id: filledText,
        externalId: filledText,
        metadata: filledText,
        metadataVersion: number,
        /** The wrapped data key, or null when the account secret seals the records. */
        dataEncryptionKey: text.nullable(),
        /** Null for a project without a picture. The field is required: a record without it is refused. */
        avatar: z.object({ ref: filledText, preview: filledText, version: number }).nullable(),
        createdAt: number,
        updatedAt: number,
        seq: optionalNumber.catch(undefined),
    })
    .transform(({ seq, ...record }) => (seq === undefined ? record : { ...record, seq }));
export type ProjectRecord = z.infer<typeof ProjectRecordSchema>;

const trimmed = text.trim().min(1);

/** What a project's sealed metadata says. */
export const ProjectMetadataSchema = z.object({
    name: trimmed,
    kind: trimmed.nullable().catch(null),
});

/** What the sealed preview of a project's picture says. */
export const ProjectAvatarPreviewSchema = z.object({
    thumbhash: trimmed,
    mimeType: trimmed.regex(/^image\/[A-Za-z0-9.+-]+$/),
});
export type ProjectAvatarPreview = z.infer<typeof ProjectAvatarPreviewSchema>;
