import { z } from 'zod';
import { encodeBase64 } from '@/encryption/base64';
import { decryptBlob } from '@/encryption/blob';
import type { Encryption } from '@/encryption/encryption';
import type { LoadedAvatar, SessionAvatarDescriptor } from '@/wire/sessionAvatar';
import { authorization, type RelayAccount } from '../../relay/relayCall';
import { getServerUrl, isRelayOrigin, rewriteLoopbackHost } from '../../relay/serverConfig';

export const MAX_AVATAR_BYTES = 10_485_760;

const previewSchema = z.object({
    thumbhash: z.string().min(4).max(128),
    mimeType: z.enum(['image/webp', 'image/png', 'image/jpeg']),
});

const downloadSchema = z.object({ ref: z.string(), downloadUrl: z.url() });

/** Null for a picture that is not what its descriptor says, too large, or not to be had. */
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
    const response = await fetch(getServerUrl() + path, {
        method: 'POST',
        headers: authorization(account),
        redirect: 'error',
        signal,
    });
    if (!response.ok) return null;
    const answer = downloadSchema.safeParse(await response.json());
    if (!answer.success || answer.data.ref !== ref) return null;
    const url = new URL(rewriteLoopbackHost(answer.data.downloadUrl));
    const isPlain = /^https?:$/.test(url.protocol) && !url.username && !url.password;
    return isPlain ? url : null;
}

async function download(account: RelayAccount, { href }: URL, signal: AbortSignal): Promise<Uint8Array | null> {
    // The file may lie with a storage service, which must not see the account's token.
    const headers = isRelayOrigin(href) ? authorization(account) : {};
    const response = await fetch(href, { headers, redirect: 'error', signal });
    const announced = Number(response.headers.get('content-length') ?? 0);
    if (!response.ok || announced > MAX_AVATAR_BYTES) return null;
    const bytes = new Uint8Array(await response.arrayBuffer());
    return bytes.length > MAX_AVATAR_BYTES ? null : bytes;
}
