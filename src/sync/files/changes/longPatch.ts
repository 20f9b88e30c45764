/*
 * Loads a long patch through `readLongText`, unless the patch already held has the checksum of the
 * wanted version. In that case the very same object is returned and nothing is fetched.
 */
import { t } from '@/text/t';
import { type Printed, readLongText, type TextVersion } from '../longFile';
import { requireFetched } from './fetchFailure';
import type { FetchOptions } from './fetchOptions';

type LongPatch = { kind: 'patch'; patch: string } | { kind: 'message'; message: string };

/**
 * Keyed by the patch object itself, so a copy of a patch is not recognised, and an entry does not
 * keep its patch in memory.
 */
const checksums = new WeakMap<object, string>();

/** Reads a patch that is too long for one answer. */
export async function readLongPatch(
    printed: Printed,
    version: TextVersion,
    { held, signal }: FetchOptions,
): Promise<LongPatch> {
    const known = held?.source;
    if (known?.kind === 'patch' && checksums.get(known) === version.checksum) return known;
    const { text } = requireFetched(await readLongText(printed, version, undefined, signal));
    if (text === null) return { kind: 'message', message: t('diff.binaryFile') };
    const patch: LongPatch = { kind: 'patch', patch: text };
    checksums.set(patch, version.checksum);
    return patch;
}
