import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import { NOT_REACHED } from '../../ops/sessionFiles';
import type { Fetched } from '../longFile';

/** Thrown when a file's changes could not be fetched. */
export class FetchFailure extends Error {
    /** The computer did not answer, which says nothing about the file. */
    readonly isSilence: boolean;

    constructor(answer: { error?: unknown; exitCode?: number }, words = '') {
        super(textOrEmpty(answer.error) || words);
        this.isSilence = answer.exitCode === NOT_REACHED;
    }
}

/**
 * Another version took the place of a text or picture while it arrived in pieces. Like silence, this is no reason to
 * remove what is shown.
 */
export class ChangedMeanwhile extends FetchFailure {
    constructor() {
        super({ exitCode: NOT_REACHED }, t('files.failedToRead'));
    }
}

/** Returns what was fetched in pieces. Throws if that has failed. */
export function requireFetched<T>(fetched: Fetched<T>): T {
    if (fetched.kind === 'changed') throw new ChangedMeanwhile();
    if (fetched.kind === 'failed') throw new FetchFailure(fetched);
    return fetched;
}
