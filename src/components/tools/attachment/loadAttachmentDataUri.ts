/*
 * Downloads an encrypted attachment, decrypts it with the session's key and returns it as a data
 * address. Credentials, key and key length are checked before the download, so a call that cannot
 * succeed costs no request. Each of these checks, like a failed download or decryption, logs a
 * diagnostic and ends in null.
 */
import { encodeBase64 } from '@/encryption/base64';
import { decryptBlob } from '@/encryption/blob';
import { downloadEncryptedAttachment } from '@/sync/relay/attachments/apiAttachments';
import {
    type AttachmentDiagnostic,
    createAttachmentDiagnostic,
    errorMessageFromUnknown,
    formatAttachmentDiagnosticForLog,
    getAttachmentDiagnostic,
} from '@/sync/relay/attachments/attachmentDiagnostics';
import { sync } from '@/sync/sync';
import { holdsPixels } from '@/utils/addresses/holdsPixels';
import { detectImageMime } from './fileRecord';

const KEY_BYTES = 32;

/**
 * The null result lets a caller log and give up in one expression. In the `catch` of the download
 * it also turns the rejection into a missing blob.
 */
function warn(step: 'load' | 'download', diagnostic: AttachmentDiagnostic): null {
    console.warn(
        `[attachment-image] ${step} failed:`,
        formatAttachmentDiagnosticForLog(diagnostic, { platform: 'android' }),
    );
    return null;
}

const report = (reason: string, message?: string) =>
    warn('load', createAttachmentDiagnostic({ leg: 'decrypt-render', reason, message }));

/**
 * A diagnostic that the error already carries is preferred; one built from the message knows only
 * that the download failed.
 */
const reportDownload = (error: unknown) =>
    warn(
        'download',
        getAttachmentDiagnostic(error) ??
            createAttachmentDiagnostic({ leg: 'blob-download', message: errorMessageFromUnknown(error) }),
    );

/** Null for a picture that cannot be had or opened; the log says why. */
export async function loadAttachmentDataUri(sessionId: string, ref: string): Promise<string | null> {
    const credentials = sync.getCredentials();
    if (!credentials) return report('no-credentials');
    const key = sync.encryption.getSessionBlobKey(sessionId);
    if (!key) return report('missing-blob-key');
    if (key.length !== KEY_BYTES) return report('invalid-blob-key-length', String(key.length));

    const blob = await downloadEncryptedAttachment(credentials, sessionId, ref).catch(reportDownload);
    // A failed download was logged by `reportDownload`, so it is not reported again.
    if (!blob) return null;
    const bytes = decryptBlob(blob, key);
    if (!bytes) return report('decrypt-returned-null');
    const uri = `data:${detectImageMime(bytes)};base64,${encodeBase64(bytes)}`;
    // The type is PNG for anything unknown, so the label alone does not prove that there is a
    // picture.
    return holdsPixels(uri) ? uri : report('no-picture');
}
