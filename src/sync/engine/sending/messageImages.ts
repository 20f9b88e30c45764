import { t } from '@/text/t';
import type { Session } from '@/wire/storageTypes';
import { getImageAttachmentSendPlan, isAttachmentAllowedByPolicy } from '../../agents/imageAttachments';
import { kezCanUseAttachments } from '../../agents/kezCapabilities';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import type { ImagePickerItem } from '../../outgoing';
import type { EngineContext } from '../engineContext';
import { type UploadedAttachment, uploadAttachmentsForSession } from './attachments';

/** Uploads those pictures that the session's agent takes, and tells of the others. Null when nothing is left to send. */
export async function uploadMessageImages(
    engine: EngineContext,
    { id, metadata }: Session,
    text: string,
    images: readonly ImagePickerItem[],
): Promise<UploadedAttachment[] | null> {
    const isKez = isKezMetadataV1(metadata);
    const policy = isKez ? metadata.capabilities?.attachments : undefined;
    const { shouldUseAttachments } = getImageAttachmentSendPlan({
        flavor: metadata?.flavor,
        text,
        attachmentCount: images.length,
        supportsAttachments: isKez ? kezCanUseAttachments(metadata) : undefined,
    });
    const accepted = shouldUseAttachments
        ? images.filter((image) => !policy || isAttachmentAllowedByPolicy(image, policy))
        : [];
    if (accepted.length < images.length) {
        engine.alert(t('imageUpload.notSupportedTitle'), t('imageUpload.notSupportedMessage'));
        if (accepted.length === 0 && !text.trim()) return null;
    }
    if (accepted.length === 0) return [];

    const { uploaded, failed } = await uploadAttachmentsForSession(engine, id, accepted);
    if (failed > 0) {
        engine.alert(t('imageUpload.uploadFailedTitle'), t('imageUpload.uploadFailedMessage', { count: failed }));
    }
    return uploaded;
}
