import type { EngineContext } from './engineContext';

/**
 * Pictures of a message: sealed here, stored with the relay or where it says (`relay/apiAttachments`), and named in the
 * transcript by the reference that the relay gave. Failures are logged through `attachmentDiagnostics`.
 */

/** A picture that the user chose. */
export interface ImagePickerItem {
    uri: string;
    name: string;
    size: number;
    width: number;
    height: number;
    mimeType: string;
    thumbhash?: string;
}

export interface UploadedAttachment {
    ref: string;
    name: string;
    /** Of the picture, not of the sealed file. */
    size: number;
    width: number;
    height: number;
    thumbhash?: string;
}

/** One after another; a failed picture does not stop the rest. */
export async function uploadAttachmentsForSession(
    _engine: EngineContext,
    _sessionId: string,
    _images: readonly ImagePickerItem[],
): Promise<{ uploaded: UploadedAttachment[]; failed: number }> {
    throw new Error('Sending pictures is not available yet');
}

export async function uploadSessionBlob(
    _engine: EngineContext,
    _sessionId: string,
    _name: string,
    _bytes: Uint8Array,
): Promise<{ ref: string; size: number }> {
    throw new Error('Sending pictures is not available yet');
}
