import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import { NOT_REACHED } from '../../ops/sessionFiles';
import type { Fetched } from '../longFile';

/** Why a file's changes did not come. */
export class FetchFailure extends Error {
    /** The computer did not answer, which says nothing of the file. */
    readonly isSilence: boolean;

    constructor(answer: { error?: unknown; exitCode?: number }, words = '') {
        super(textOrEmpty(answer.error) || words);
        this.isSilence = answer.exitCode === NOT_REACHED;
    }
}

/** Another version took its place while it came in pieces. Like silence, this says nothing against what is shown. */
export class ChangedMeanwhile extends FetchFailure {
    constructor() {
        super({ exitCode: NOT_REACHED }, t('files.failedToRead'));
    }
}

/** What has come in pieces. Fails where it did not. */
export function requireFetched<T>(fetched: Fetched<T>): T {
    if (fetched.kind === 'changed') throw new ChangedMeanwhile();
    if (fetched.kind === 'failed') throw new FetchFailure(fetched);
    return fetched;
}
