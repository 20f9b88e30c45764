import { withTimeLimit } from '@/utils/timeLimit';
import {
    AttachmentDiagnosticError,
    type AttachmentFailure,
    createAttachmentDiagnosticError,
    errorMessageFromUnknown,
} from './attachmentDiagnostics';
import { appendFormFile } from './formFile';
import type { RelayAccount } from './relayCall';
import { getServerUrl, isRelayOrigin, rewriteLoopbackHost } from './serverConfig';

/**
 * Sealed files of a session. The relay names the place of each transfer, which may be on another host: the account's
 * token goes to the relay alone. Each call is a single attempt, because a person waits for its outcome, and its failure
 * carries a diagnostic that may be logged.
 */

export interface AttachmentUploadTarget {
    uploadUrl: string;
    /** "POST" asks for a multipart form; anything else for the bare bytes. */
    method?: string;
    /** What the form must carry ahead of the file, in this order. */
    formFields?: Record<string, string>;
    /** Names the file in the transcript. */
    ref: string;
}

const MEDIA_TYPE = 'application/octet-stream';
const REQUEST_TIMEOUT_MS = 60_000;
/** Ten megabytes over a poor mobile connection. */
const TRANSFER_TIMEOUT_MS = 600_000;
const SLOWEST_BYTES_PER_MS = 16;

/** `size` is that of the sealed file. */
export async function requestAttachmentUpload(
    account: RelayAccount,
    sessionId: string,
    filename: string,
    size: number,
): Promise<AttachmentUploadTarget> {
    const target = await askForPlace<AttachmentUploadTarget>(
        account,
        sessionId,
        'request-upload',
        { filename, size },
        { 413: 'Attachment too large (max 10MB)', 404: 'Session not found' },
    );
    if (!target.uploadUrl) throw new Error('The relay named no place to upload to');
    return { ...target, uploadUrl: rewriteLoopbackHost(target.uploadUrl) };
}

export function uploadEncryptedBlob(
    target: AttachmentUploadTarget,
    blob: Uint8Array<ArrayBuffer>,
    account: RelayAccount,
): Promise<void> {
    const method = target.method === 'POST' ? 'POST' : 'PUT';
    return transfer({
        name: `Blob upload (${method})`,
        place: { leg: 'blob-upload', method, url: target.uploadUrl, serverUrl: getServerUrl() },
        // The user's message waits for it. A small picture must not keep it for long when the connection is dead.
        timeoutMs: REQUEST_TIMEOUT_MS + blob.length / SLOWEST_BYTES_PER_MS,
        send: (signal) =>
            method === 'POST'
                ? postForm(target, blob, signal)
                : fetch(target.uploadUrl, {
                      method,
                      headers: { 'Content-Type': MEDIA_TYPE, ...authorizationFor(target.uploadUrl, account) },
                      body: blob,
                      signal,
                  }),
        read: async () => {},
    });
}

async function postForm(
    { uploadUrl, formFields = {} }: AttachmentUploadTarget,
    blob: Uint8Array<ArrayBuffer>,
    signal: AbortSignal,
): Promise<Response> {
    const form = new FormData();
    for (const [name, value] of Object.entries(formFields)) form.append(name, value);
    const cleanUp = await appendFormFile(form, blob, 'file', 'blob', MEDIA_TYPE);
    try {
        return await fetch(uploadUrl, { method: 'POST', body: form, signal });
    } finally {
        await cleanUp();
    }
}

/** Resolves to the sealed file. */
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
        send: (signal) => fetch(url, { headers: authorizationFor(url, account), signal }),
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
): Promise<Answer> {
    const serverUrl = getServerUrl();
    const url = `${serverUrl}/v1/sessions/${sessionId}/attachments/${leg}`;
    return transfer<Answer>({
        name: leg,
        place: { leg, method: 'POST', url, serverUrl },
        timeoutMs: REQUEST_TIMEOUT_MS,
        send: (signal) =>
            fetch(url, {
                method: 'POST',
                headers: { ...bearer(account), 'Content-Type': 'application/json' },
                body: JSON.stringify(body),
                signal,
            }),
        refusal: ({ status }) => refusals[status] ?? `${leg} failed: ${status}`,
        read: (response) => response.json(),
        unreadable: 'response parse error',
    });
}

interface Transfer<T> {
    /** What its failures begin with. */
    name: string;
    place: AttachmentFailure;
    timeoutMs?: number;
    send(signal: AbortSignal): Promise<Response>;
    refusal?(response: Response): string;
    read(response: Response): Promise<T>;
    unreadable?: string;
}

async function transfer<T>({
    name,
    place,
    timeoutMs = TRANSFER_TIMEOUT_MS,
    send,
    refusal = ({ status, statusText }) => `${name} failed: ${status} ${statusText}`,
    read,
    unreadable,
}: Transfer<T>): Promise<T> {
    let problem = 'network error';
    try {
        return await withTimeLimit(timeoutMs, async (signal) => {
            const response = await send(signal);
            if (!response.ok) throw createAttachmentDiagnosticError(refusal(response), { ...place, response });
            problem = unreadable ?? problem;
            return await read(response);
        });
    } catch (error) {
        if (error instanceof AttachmentDiagnosticError) throw error;
        const message = errorMessageFromUnknown(error);
        const cause = message && `: ${message}`;
        throw createAttachmentDiagnosticError(`${name} ${problem}${cause}`, { ...place, message });
    }
}

function bearer({ token }: RelayAccount): Record<string, string> {
    return { Authorization: `Bearer ${token}` };
}

function authorizationFor(url: string, account: RelayAccount): Record<string, string> {
    return isRelayOrigin(url) ? bearer(account) : {};
}
