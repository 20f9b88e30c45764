import { encryptFile } from '@/encryption/blob';
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { files } from '@/platform/storage/files';
import type { ImagePickerItem } from '../../outgoing';
import { requestAttachmentUpload, uploadEncryptedBlob } from '../../relay/attachments/apiAttachments';
import {
    type AttachmentDiagnostic,
    errorMessageFromUnknown,
    formatAttachmentDiagnosticForLog,
    getAttachmentDiagnostic,
} from '../../relay/attachments/attachmentDiagnostics';
import { getJorviClientId } from '../../relay/clientIdentity';
import type { Credentials } from '../../relay/credentials';
import type { EngineContext } from '../engineContext';

/**
 * Pictures of a message are encrypted here and uploaded to the address that the relay gives. The transcript names them
 * by the relay's reference.
 */

export interface UploadedAttachment {
    ref: string;
    name: string;
    /** The size of the picture, not of its encrypted file. */
    size: number;
    width: number;
    height: number;
    thumbhash?: string;
}

/**
 * Pictures that arrived for a message that was not sent. Its next attempt does not upload them again, unless the session
 * has been taken anew since: its relay may no longer hold them then.
 */
const arrived = new WeakMap<ImagePickerItem, { keys: SessionEncryption | null; ref: string }>();

function arrivedRef(image: ImagePickerItem, sessionId: string, keys: SessionEncryption | null): string | undefined {
    if (image.stored?.sessionId === sessionId) return image.stored.ref;
    const before = arrived.get(image);
    return before && before.keys === keys ? before.ref : undefined;
}

/**
 * Uploads the pictures one after another. Null as soon as one fails or the signal aborts, because the message needs all
 * of them.
 */
export async function uploadAttachmentsForSession(
    engine: EngineContext,
    sessionId: string,
    images: readonly ImagePickerItem[],
    signal?: AbortSignal,
): Promise<UploadedAttachment[] | null> {
    const uploaded: UploadedAttachment[] = [];
    const { account } = engine;
    const blobKey = account?.encryption.getSessionBlobKey(sessionId);
    if (account && !blobKey) console.error(`[attachments] No blob key for session ${sessionId}`);
    if (!account || !blobKey) return null;
    const keys = account.encryption.getSessionEncryption(sessionId);

    for (const image of images) {
        const { uri, name, size, width, height, thumbhash } = image;
        try {
            const ref =
                arrivedRef(image, sessionId, keys) ??
                (await upload(account.credentials, sessionId, blobKey, name, await files.read(uri), signal));
            arrived.set(image, { keys, ref });
            uploaded.push({ ref, name, size, width, height, thumbhash });
        } catch (error) {
            if (signal?.aborted) return null;
            const diagnostic = getAttachmentDiagnostic(error) ?? describeFailure(error);
            const client = { platform: 'android', client: getJorviClientId() };
            console.error(
                '[attachments] Failed to upload image attachment:',
                formatAttachmentDiagnosticForLog(diagnostic, client),
            );
            return null;
        }
    }
    return uploaded;
}

export async function uploadSessionBlob(
    engine: EngineContext,
    sessionId: string,
    name: string,
    bytes: Uint8Array,
): Promise<{ ref: string; size: number }> {
    const { account } = engine;
    if (!account) throw new Error('Not signed in.');
    const blobKey = account.encryption.getSessionBlobKey(sessionId);
    if (!blobKey) throw new Error(`No blob key for session ${sessionId}`);
    return { ref: await upload(account.credentials, sessionId, blobKey, name, bytes), size: bytes.length };
}

async function upload(
    credentials: Credentials,
    sessionId: string,
    blobKey: Uint8Array,
    name: string,
    bytes: Uint8Array,
    signal?: AbortSignal,
): Promise<string> {
    const blob = await encryptFile(bytes, blobKey);
    const target = await requestAttachmentUpload(credentials, sessionId, name, blob.length, signal);
    await uploadEncryptedBlob(target, blob, credentials, signal);
    return target.ref;
}

/** An error from reading or encrypting the file carries no diagnostic, unlike one from the upload. */
function describeFailure(error: unknown): AttachmentDiagnostic {
    return { leg: 'blob-upload', message: errorMessageFromUnknown(error) };
}
