/*
 * Turns the avatar descriptor of a session into a picture that can be shown as a data URI. The
 * preview is decrypted first, then the relay is asked for a download address, and the sealed bytes
 * from there are opened with the session's blob key. A step that yields nothing ends the chain
 * with null.
 */
import { z } from 'zod';
import { encodeBase64 } from '@/encryption/base64';
import { decryptBlob } from '@/encryption/blob';
import type { Encryption } from '@/encryption/encryption';
import type { LoadedAvatar, SessionAvatarDescriptor } from '@/wire/sessionAvatar';
import { downloadFile } from '../../relay/downloadFile';
import { clientHeaderAt, type RelayAccount, sendToRelay } from '../../relay/relayCall';
import { getServerUrl, rewriteLoopbackHost } from '../../relay/serverConfig';

/**
 * The type ends up in the data URI, so nothing but these three image formats gets through.
 */
const previewSchema = z.object({
    thumbhash: z.string().min(4).max(128),
    mimeType: z.enum(['image/webp', 'image/png', 'image/jpeg']),
});

const downloadSchema = z.object({ ref: z.string(), downloadUrl: z.url() });

/** Null for a picture that does not match its descriptor, is too large or cannot be fetched. */
export async function loadSessionAvatar(
    account: RelayAccount,
    encryption: Pick<Encryption, 'getSessionEncryption' | 'getSessionBlobKey'>,
    sessionId: string,
    { ref, version, preview }: SessionAvatarDescriptor,
    signal: AbortSignal,
): Promise<LoadedAvatar | null> {
    const keys = encryption.getSessionEncryption(sessionId);
    const blobKey = encryption.getSessionBlobKey(sessionId);
    if (!keys || !blobKey) return null;
    // Checked before any request, so an unusable preview costs no download.
    const opened = previewSchema.safeParse(await keys.decryptRaw(preview));
    if (!opened.success || signal.aborted) return null;

    const url = await requestDownload(account, sessionId, ref, signal);
    const sealed = url && (await download(account, url, signal));
    const picture = sealed && decryptBlob(sealed, blobKey);
    if (!picture || signal.aborted) return null;
    const { thumbhash, mimeType } = opened.data;
    return { ref, version, thumbhash, mimeType, uri: `data:${mimeType};base64,${encodeBase64(picture)}` };
}

async function requestDownload(
    account: RelayAccount,
    sessionId: string,
    ref: string,
    signal: AbortSignal,
): Promise<URL | null> {
    const path = `/v1/sessions/${encodeURIComponent(sessionId)}/avatar/request-download`;
    const response = await sendToRelay(getServerUrl() + path, {
        method: 'POST',
        account,
        redirect: 'error',
        signal,
    });
    if (!response.ok) return null;
    const answer = downloadSchema.safeParse(await response.json());
    // The request names only the session, so the relay may answer with another picture than the
    // one in the descriptor.
    if (!answer.success || answer.data.ref !== ref) return null;
    // Rewritten before the check, so that the address checked is the one fetched. A `file:`
    // address, or one that carries a user name, gives null.
    const url = new URL(rewriteLoopbackHost(answer.data.downloadUrl));
    const isPlain = /^https?:$/.test(url.protocol) && !url.username && !url.password;
    return isPlain ? url : null;
}

async function download(account: RelayAccount, { href }: URL, signal: AbortSignal): Promise<Uint8Array | null> {
    // A redirect counts as a failure, since it would lead to an address that `requestDownload` has
    // not checked.
    const sending = { headers: clientHeaderAt(href), redirect: 'error', signal } as const;
    const answer = await downloadFile(account, href, sending).catch(() => null);
    return answer?.ok ? new Uint8Array(await answer.arrayBuffer()) : null;
}
