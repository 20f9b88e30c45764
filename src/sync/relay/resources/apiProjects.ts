/*
 * Fetches an account's projects from the relay and turns the encrypted records into readable ones.
 * The list step only checks shape. Decryption then opens each record's data key, its metadata and
 * a small preview of its picture, all with the encryptor that belongs to that key. The full
 * picture takes a separate path that starts from the decrypted descriptor: ask for an address,
 * download the bytes, decrypt them with the caller's blob key and build a data URI. Malformed or
 * unreadable data becomes null or is left out, so one bad record does not cost the others.
 */
import { encodeBase64 } from '@/encryption/base64';
import { decryptBlob } from '@/encryption/blob';
import type { Encryption } from '@/encryption/encryption';
import type { Encryptor } from '@/encryption/encryptor';
import { openText } from '@/encryption/sealedText';
import { HttpError } from '@/utils/errors/httpError';
import {
    type ProjectAvatarPreview,
    ProjectAvatarPreviewSchema,
    ProjectMetadataSchema,
    type ProjectRecord,
    ProjectRecordSchema,
} from '@/wire/projects';
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import type { Project } from '../../records';
import { downloadFile } from '../downloadFile';
import { attemptRelayCall, clientHeaderAt, type RelayAccount } from '../relayCall';
import { getServerUrl, rewriteLoopbackHost } from '../serverConfig';

/** A reference to a project's picture, with the decrypted preview. */
export interface ProjectAvatarDescriptor {
    ref: string;
    preview: ProjectAvatarPreview;
    version: number;
}

/**
 * `dataKey` is null when the record came without a wrapped key. A wrapped key that fails to open
 * yields no project at all.
 */
export interface DecryptedProject {
    project: Project;
    dataKey: Uint8Array | null;
    avatar: ProjectAvatarDescriptor | null;
}

/**
 * The ids travel in the query string, so this bounds its length. With 250 ids the requests carry
 * 100, 100 and 50.
 */
const IDS_PER_REQUEST = 100;

/**
 * Fetches projects, without those that do not exist or cannot be read. Makes a single attempt, because the caller's
 * next refresh tries again.
 */
export async function fetchProjects(account: RelayAccount, projectIds: string[]): Promise<ProjectRecord[]> {
    const server = getServerUrl();
    // Removing repeats first keeps a project from being returned by two chunks. If only empty ids
    // were given, the loop does not run and nothing is sent.
    const ids = [...new Set(projectIds)].filter(Boolean);
    const records: ProjectRecord[] = [];
    for (let start = 0; start < ids.length; start += IDS_PER_REQUEST) {
        const chunk = ids.slice(start, start + IDS_PER_REQUEST);
        const found = await attemptRelayCall(server, account, {
            path: `/v1/projects?ids=${encodeURIComponent(chunk.join(','))}`,
            contentType: true,
            failure: 'Failed to fetch projects',
            // Must be iterable, because the result is spread into `records`.
            missing: () => [],
            read: async (response) => readProjects(await response.json()),
        });
        records.push(...found);
    }
    return records;
}

function readProjects(answer: unknown): ProjectRecord[] {
    const projects = (answer as { projects?: unknown } | null)?.projects;
    if (!Array.isArray(projects)) return [];
    // A record that fails the schema has no `data`, so it becomes an empty list, which `flatMap`
    // removes.
    return projects.flatMap((project) => ProjectRecordSchema.safeParse(project).data ?? []);
}

/**
 * Null for a project whose key or metadata cannot be read. If only its picture cannot be read, the project comes
 * without it.
 */
export async function decryptProjectRecord(
    record: ProjectRecord,
    encryption: Pick<Encryption, 'decryptEncryptionKey' | 'openEncryption'>,
): Promise<DecryptedProject | null> {
    const { id, externalId, metadataVersion, createdAt, updatedAt } = record;
    const wrappedKey = record.dataEncryptionKey;
    const dataKey = wrappedKey === null ? null : await encryption.decryptEncryptionKey(wrappedKey);
    // Without this check a key that does not open would be passed on as null, just like a project
    // that has no key.
    if (wrappedKey !== null && !dataKey) return null;
    const encryptor = await encryption.openEncryption(dataKey);
    // Text that cannot be opened reaches the schema as null, so the check below covers failed
    // decryption and a wrong shape alike.
    const metadata = ProjectMetadataSchema.safeParse(await openOrNull(encryptor, record.metadata));
    if (!metadata.success) return null;
    return {
        project: { id, externalId, ...metadata.data, metadataVersion, avatar: null, createdAt, updatedAt },
        dataKey,
        avatar: record.avatar && (await openAvatar(encryptor, record.avatar)),
    };
}

async function openAvatar(
    encryptor: Encryptor,
    { ref, preview, version }: NonNullable<ProjectRecord['avatar']>,
): Promise<ProjectAvatarDescriptor | null> {
    const opened = ProjectAvatarPreviewSchema.safeParse(await openOrNull(encryptor, preview));
    return opened.success ? { ref, preview: opened.data, version } : null;
}

async function openOrNull(encryptor: Encryptor, text: string): Promise<unknown> {
    try {
        // The `await` is needed: without it a rejection would leave the function past the `catch`.
        return await openText(encryptor, text);
    } catch {
        return null;
    }
}

/** Asks the relay for the address of the encrypted picture. */
export function requestProjectAvatarDownload(account: RelayAccount, projectId: string): Promise<string> {
    return attemptRelayCall(getServerUrl(), account, {
        method: 'POST',
        path: `/v1/projects/${encodeURIComponent(projectId)}/avatar/request-download`,
        failure: 'Failed to request project avatar download',
        read: async (response) => {
            const url = ((await response.json()) as { downloadUrl?: unknown } | null)?.downloadUrl;
            if (typeof url !== 'string' || !url) {
                throw new Error('Project avatar download response did not include downloadUrl');
            }
            // A relay in the local network may name `localhost`, which on the phone would mean the
            // phone itself.
            return rewriteLoopbackHost(url);
        },
    });
}

/**
 * Returns the bytes still encrypted. Each call requests a new address first.
 */
export async function downloadProjectAvatar(account: RelayAccount, projectId: string): Promise<Uint8Array> {
    const url = await requestProjectAvatarDownload(account, projectId);
    // `arrayBuffer` is called below without its object, so `downloadFile` must return one that
    // does not depend on `this`.
    const { ok, status, arrayBuffer } = await downloadFile(account, url, { headers: clientHeaderAt(url) });
    if (!ok) throw new HttpError(`Failed to download project avatar: ${status}`, status);
    return new Uint8Array(await arrayBuffer());
}

/** Null if the picture cannot be downloaded or decrypted. The project then shows without one. */
export async function loadProjectAvatar(
    account: RelayAccount,
    projectId: string,
    { ref, version, preview }: ProjectAvatarDescriptor,
    blobKey: Uint8Array,
): Promise<LoadedAvatar | null> {
    try {
        // The `try` spans the request, the download and the decryption, so a failure in any of
        // them gives null.
        const picture = decryptBlob(await downloadProjectAvatar(account, projectId), blobKey);
        if (!picture) return null;
        return { ref, version, ...preview, uri: `data:${preview.mimeType};base64,${encodeBase64(picture)}` };
    } catch {
        return null;
    }
}
