import { accountAt, downloadFile } from '../downloadFile';
import type { HttpAnswer } from '../httpAnswer';
import { type RelayAccount, type Sending, sendRequest } from '../sendRequest';
import { getServerUrl, rewriteLoopbackHost } from '../serverConfig';
import {
    AttachmentDiagnosticError,
    type AttachmentFailure,
    createAttachmentDiagnosticError,
    errorMessageFromUnknown,
} from './attachmentDiagnostics';
import { appendFormFile } from './formFile';

/**
 * Uploads and downloads the encrypted files of a session. The relay gives the address of each transfer, which may be on
 * another host, but the account's token is only sent to the relay. Each call makes a single attempt, because a person
 * waits for its outcome. Its errors carry a diagnostic that may be logged.
 */

export interface AttachmentUploadTarget {
    uploadUrl: string;
    /** "POST" asks for a multipart form; anything else for the bare bytes. */
    method?: string;
    /** The fields that the form has to contain before the file, in this order. */
    formFields?: Record<string, string>;
    /** The file's id, by which the transcript refers to it. */
    ref: string;
}

const MEDIA_TYPE = 'application/octet-stream';
const REQUEST_TIMEOUT_MS = 60_000;
const SLOWEST_BYTES_PER_MS = 16;

/** `size` is that of the encrypted file. */
export async function requestAttachmentUpload(
    account: RelayAccount,
    sessionId: string,
    filename: string,
    size: number,
    signal?: AbortSignal,
): Promise<AttachmentUploadTarget> {
    const target = await askForPlace<AttachmentUploadTarget>(
        account,
        sessionId,
        'request-upload',
        { filename, size },
        { 413: 'Attachment too large (max 10MB)', 404: 'Session not found' },
        signal,
    );
    if (!target.uploadUrl) throw new Error('The relay named no place to upload to');
    return { ...target, uploadUrl: rewriteLoopbackHost(target.uploadUrl) };
}

export function uploadEncryptedBlob(
    target: AttachmentUploadTarget,
    blob: Uint8Array<ArrayBuffer>,
    account: RelayAccount,
    signal?: AbortSignal,
): Promise<void> {
    const method = target.method === 'POST' ? 'POST' : 'PUT';
    // The relay sends nothing while the file is uploaded, so a larger file gets a longer limit. The user's message
    // waits for the upload, so with a dead connection a small picture has to fail soon.
    const silenceMs = REQUEST_TIMEOUT_MS + blob.length / SLOWEST_BYTES_PER_MS;
    return transfer({
        name: `Blob upload (${method})`,
        place: { leg: 'blob-upload', method, url: target.uploadUrl, serverUrl: getServerUrl() },
        send: (sending) =>
            method === 'POST'
                ? postForm(target, blob, { ...sending, signal, silenceMs })
                : sendRequest(target.uploadUrl, {
                      ...sending,
                      signal,
                      method,
                      account: accountAt(target.uploadUrl, account),
                      headers: { 'Content-Type': MEDIA_TYPE },
                      body: blob,
                      silenceMs,
                  }),
        read: async () => {},
    });
}

async function postForm(
    { uploadUrl, formFields = {} }: AttachmentUploadTarget,
    blob: Uint8Array<ArrayBuffer>,
    sending: Sending,
): Promise<HttpAnswer> {
    const form = new FormData();
    for (const [name, value] of Object.entries(formFields)) form.append(name, value);
    const cleanUp = await appendFormFile(form, blob, 'file', 'blob', MEDIA_TYPE);
    try {
        return await sendRequest(uploadUrl, { ...sending, method: 'POST', body: form });
    } finally {
        await cleanUp();
    }
}

/** Resolves to the file, which is still encrypted. */
export async function downloadEncryptedAttachment(
    account: RelayAccount,
    sessionId: string,
    ref: string,
): Promise<Uint8Array<ArrayBuffer>> {
    const { downloadUrl } = await askForPlace<{ downloadUrl: string }>(account, sessionId, 'request-download', { ref });
    if (!downloadUrl) throw new Error('The relay named no place to download from');
    const url = rewriteLoopbackHost(downloadUrl);
    return transfer({
        name: 'Attachment download',
        place: { leg: 'blob-download', method: 'GET', url, serverUrl: getServerUrl() },
        send: (sending) => downloadFile(account, url, sending),
        read: async (response) => new Uint8Array(await response.arrayBuffer()),
        unreadable: 'body read error',
    });
}

function askForPlace<Answer>(
    account: RelayAccount,
    sessionId: string,
    leg: 'request-upload' | 'request-download',
    body: object,
    refusals: Record<number, string> = {},
    signal?: AbortSignal,
): Promise<Answer> {
    const serverUrl = getServerUrl();
    const url = `${serverUrl}/v1/sessions/${sessionId}/attachments/${leg}`;
    return transfer<Answer>({
        name: leg,
        place: { leg, method: 'POST', url, serverUrl },
        send: (sending) =>
            sendRequest(url, {
                ...sending,
                signal,
                method: 'POST',
                account,
                headers: { 'Content-Type': 'application/json' },
                body: JSON.stringify(body),
            }),
        refusal: ({ status }) => refusals[status] ?? `${leg} failed: ${status}`,
        read: (response) => response.json(),
        unreadable: 'response parse error',
    });
}

interface Transfer<T> {
    /** The beginning of its error messages. */
    name: string;
    place: AttachmentFailure;
    send(sending: Sending): Promise<HttpAnswer>;
    refusal?(response: HttpAnswer): string;
    read(response: HttpAnswer): Promise<T>;
    unreadable?: string;
}

async function transfer<T>({
    name,
    place,
    send,
    refusal = ({ status, statusText }) => `${name} failed: ${status} ${statusText}`,
    read,
    unreadable,
}: Transfer<T>): Promise<T> {
    let problem = 'network error';
    const onAnswering = () => {
        problem = unreadable ?? problem;
    };
    try {
        const response = await send({ onAnswering });
        if (!response.ok) throw createAttachmentDiagnosticError(refusal(response), { ...place, response });
        return await read(response);
    } catch (error) {
        if (error instanceof AttachmentDiagnosticError) throw error;
        const message = errorMessageFromUnknown(error);
        const cause = message && `: ${message}`;
        throw createAttachmentDiagnosticError(`${name} ${problem}${cause}`, { ...place, message });
    }
}
