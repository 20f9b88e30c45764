import { agentTraitsOf } from './agentTraits';

/** Which pictures a session's agent takes. */

export interface ImageAttachmentSendPlan {
    supportsAttachments: boolean;
    /** There are pictures, and the agent takes them. */
    shouldUseAttachments: boolean;
    shouldShowUnsupportedAlert: boolean;
    /** False when nothing but refused pictures was to be sent. */
    shouldSendText: boolean;
}

export function getImageAttachmentSendPlan({
    flavor,
    text,
    attachmentCount,
    supportsAttachments = supportsImageAttachmentsForFlavor(flavor),
}: {
    flavor?: string | null;
    text: string;
    attachmentCount: number;
    supportsAttachments?: boolean;
}): ImageAttachmentSendPlan {
    const hasImages = attachmentCount > 0;
    const isRefused = hasImages && !supportsAttachments;
    return {
        supportsAttachments,
        shouldUseAttachments: hasImages && supportsAttachments,
        shouldShowUnsupportedAlert: isRefused,
        shouldSendText: !isRefused || text.trim() !== '',
    };
}

export function supportsImageAttachmentsForFlavor(flavor?: string | null): boolean {
    return !flavor || agentTraitsOf(flavor)?.takesPictures === true;
}

/** Each entry of `mediaTypes` is a complete type, or a pattern such as "image/*". */
export function isAttachmentAllowedByPolicy(
    { size, mimeType }: { size: number; mimeType: string },
    { maxBytes, mediaTypes }: { maxBytes: number; mediaTypes: readonly string[] },
): boolean {
    if (size > 0 && size > maxBytes) return false;
    return mediaTypes.some(
        (type) => type === mimeType || (type.endsWith('/*') && mimeType.startsWith(type.slice(0, -1))),
    );
}
