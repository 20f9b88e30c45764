import type { Metadata } from '@/wire/metadata';

/**
 * What a Kez harness says of itself in the metadata of its session is read only here and in the files beside this one:
 * `kezModels`, `kezStatus` and `kezCapabilities`. Any of it may be missing.
 */

export type MaybeMetadata = Metadata | null | undefined;
type KezMetadata = Metadata & Required<Pick<Metadata, 'client'>>;

export function isKezMetadata(metadata: MaybeMetadata): metadata is KezMetadata {
    return metadata?.client?.id === 'kez';
}

/** Whether the harness writes the layout that also holds its capabilities and the composer's draft. */
export function isKezMetadataV1(metadata: MaybeMetadata): metadata is KezMetadata {
    return isKezMetadata(metadata) && (metadata.kezMetadataVersion ?? 0) >= 1;
}
