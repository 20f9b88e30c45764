import { t } from '@/text/t';
import { getImageAttachmentSendPlan, isAttachmentAllowedByPolicy } from '../../agents/imageAttachments';
import { kezCanUseAttachments } from '../../agents/kezCapabilities';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import type { ImagePickerItem } from '../../outgoing';
import type { Session } from '../../records';
import { getSessionName } from '../../sessions/sessionName';
import type { EngineContext } from '../engineContext';
import { type UploadedAttachment, uploadAttachmentsForSession } from './attachments';
import { notifyMessageSendFailed, watchUpload } from './sendWatchdog';

/**
 * Uploads a message's pictures. Null when the message must not be sent: an agent that is asked about a picture should
 * not start without it. The user has been told why, unless they cancelled the message.
 */
export async function uploadMessageImages(
    engine: EngineContext,
    session: Session,
    text: string,
    images: readonly ImagePickerItem[],
    { signal, isWanted }: { signal?: AbortSignal; isWanted: () => boolean },
): Promise<UploadedAttachment[] | null> {
    const { id, metadata } = session;
    const isKez = isKezMetadataV1(metadata);
    const policy = isKez ? metadata.capabilities?.attachments : undefined;
    const { shouldUseAttachments, shouldShowUnsupportedAlert, shouldSendText } = getImageAttachmentSendPlan({
        flavor: metadata?.flavor,
        text,
        attachmentCount: images.length,
        supportsAttachments: isKez ? kezCanUseAttachments(metadata) : undefined,
    });
    if (shouldShowUnsupportedAlert) {
        engine.alert(t('imageUpload.notSupportedTitle'), t('imageUpload.notSupportedMessage'));
        return shouldSendText ? [] : null;
    }
    const refused = images.find((image) => policy && !isAttachmentAllowedByPolicy(image, policy));
    if (refused) {
        engine.alert(t('message.notSentTitle'), t('message.imageRefused', { name: refused.name }));
        return null;
    }
    if (!shouldUseAttachments) return [];

    const uploaded = await watchUpload(engine, () => uploadAttachmentsForSession(engine, id, images, signal));
    // An upload may take a minute, and the user may be elsewhere by then. So the alert names the session, and in the
    // background a notification tells them, too.
    if (!uploaded && isWanted()) {
        engine.alert(t('message.notSentTitle'), t('message.imageNotUploaded', { session: getSessionName(session) }));
        if (engine.appState !== 'active') void notifyMessageSendFailed(engine);
    }
    return uploaded;
}
