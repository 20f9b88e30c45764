import type { DiffSource } from '@/diff/model';
import { t } from '@/text/t';
import { type Printed, readLongText, type TextVersion } from '../longFile';
import { FetchFailure } from './fetchFailure';

type LongPatch = { kind: 'patch'; patch: string } | { kind: 'message'; message: string };

export interface FetchOptions {
    /** What is already there. A long patch that is still the same is not fetched again. */
    held?: DiffSource | null;
    /** After it no more pieces are asked for. */
    signal?: AbortSignal;
}

const checksums = new WeakMap<object, string>();

/** A patch that is too long for one answer. Null where another one has taken its place meanwhile. */
export async function readLongPatch(
    printed: Printed,
    version: TextVersion,
    { held, signal }: FetchOptions,
): Promise<LongPatch | null> {
    if (held?.kind === 'patch' && checksums.get(held) === version.checksum) return held;
    const fetched = await readLongText(printed, version, undefined, signal);
    if (fetched.kind === 'changed') return null;
    if (fetched.kind === 'failed') throw new FetchFailure(fetched);
    if (fetched.text === null) return { kind: 'message', message: t('diff.binaryFile') };
    const patch: LongPatch = { kind: 'patch', patch: fetched.text };
    checksums.set(patch, version.checksum);
    return patch;
}
