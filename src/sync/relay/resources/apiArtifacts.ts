import { z } from 'zod';
import { filledText, number, optionalNumber, optionalText, text } from '@/wire/fields';
import { readRecord } from '@/wire/readRecord';
import { callRelay, type RelayAccount } from '../relayCall';

/** An artifact as the relay holds it. Header and body are encrypted and versioned separately. */
const ArtifactRecordSchema = z.object({
    id: filledText,
    header: text,
    headerVersion: number,
    /** Missing in lists: only an artifact that is fetched by itself has its body. */
    body: optionalText,
    bodyVersion: optionalNumber,
    /** The wrapped key of both parts. */
    dataEncryptionKey: text,
    seq: number,
    createdAt: number,
    updatedAt: number,
});
export type ArtifactRecord = z.infer<typeof ArtifactRecordSchema>;
const ArtifactListSchema = z.array(ArtifactRecordSchema);

interface ArtifactCreateRequest {
    id: string;
    header: string;
    body: string;
    dataEncryptionKey: string;
}

export interface ArtifactCreateResponse {
    id: string;
    headerVersion: number;
    bodyVersion: number;
    seq: number;
    createdAt: number;
    updatedAt: number;
}

/** Only the parts that changed, each with the version that the change was based on. */
export interface ArtifactUpdateRequest {
    header?: string;
    expectedHeaderVersion?: number;
    body?: string;
    expectedBodyVersion?: number;
}

interface ArtifactUpdateResponse {
    success: boolean;
    /** "version-mismatch" when somebody else changed the artifact. */
    error?: string;
    headerVersion?: number;
    bodyVersion?: number;
}

const notFound = { 404: 'Artifact not found' };

/** Makes a single attempt: whoever needs the list tries again by themselves. */
export function fetchArtifacts(account: RelayAccount): Promise<ArtifactRecord[]> {
    return callRelay(account, {
        attempts: 1,
        path: '/v1/artifacts',
        contentType: true,
        failure: 'Failed to fetch artifacts',
        read: async (response) => {
            const artifacts: unknown = await response.json();
            if (!Array.isArray(artifacts)) throw new Error('Failed to fetch artifacts: the answer is no list');
            return readRecord(ArtifactListSchema, artifacts).data ?? [];
        },
    });
}

export function fetchArtifact(account: RelayAccount, id: string): Promise<ArtifactRecord> {
    return callRelay(account, {
        path: pathOf(id),
        contentType: true,
        failure: 'Failed to fetch artifact',
        impatient: true,
        refusals: notFound,
        read: (response) => response.json(),
    });
}

export function createArtifact(account: RelayAccount, request: ArtifactCreateRequest): Promise<ArtifactCreateResponse> {
    return callRelay(account, {
        method: 'POST',
        path: '/v1/artifacts',
        body: request,
        failure: 'Failed to create artifact',
        impatient: true,
        refusals: { 409: 'Artifact ID already exists' },
        read: (response) => response.json(),
    });
}

export function updateArtifact(
    account: RelayAccount,
    id: string,
    request: ArtifactUpdateRequest,
): Promise<ArtifactUpdateResponse> {
    return callRelay(account, {
        method: 'POST',
        path: pathOf(id),
        body: request,
        failure: 'Failed to update artifact',
        impatient: true,
        refusals: notFound,
        read: (response) => response.json(),
    });
}

export function deleteArtifact(account: RelayAccount, id: string): Promise<void> {
    return callRelay(account, {
        method: 'DELETE',
        path: pathOf(id),
        failure: 'Failed to delete artifact',
        impatient: true,
        refusals: notFound,
        read: async () => {},
    });
}

/** The id may come from a link and contain anything, so it is encoded. */
function pathOf(id: string): string {
    return `/v1/artifacts/${encodeURIComponent(id)}`;
}
