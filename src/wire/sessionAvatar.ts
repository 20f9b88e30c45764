import { z } from 'zod';
import { count, positiveInteger, text } from './fields';

/** Names a session's encrypted picture; `preview` is sealed with the session's own key. */
export const sessionAvatarDescriptorSchema = z.object({
    ref: text.min(1).max(1024),
    preview: text.min(1).max(4096),
    version: positiveInteger,
});
export type SessionAvatarDescriptor = z.infer<typeof sessionAvatarDescriptorSchema>;

export const sessionAvatarRevisionSchema = count;

/** The decrypted picture of a session or a project. */
export interface LoadedAvatar {
    ref: string;
    version: number;
    thumbhash: string;
    mimeType: string;
    /** A data address. */
    uri: string;
}

export function sameSessionAvatar(
    first: SessionAvatarDescriptor | null,
    second: SessionAvatarDescriptor | null,
): boolean {
    if (first === second) return true;
    if (!first || !second) return false;
    return first.ref === second.ref && first.version === second.version && first.preview === second.preview;
}
