import { textOrEmpty } from '@/utils/values/fields';
import { NOT_REACHED } from '../../ops/sessionFiles';

/** Why a file's changes did not come. */
export class FetchFailure extends Error {
    /** The computer did not answer, which says nothing of the file. */
    readonly isSilence: boolean;

    constructor(answer: { error?: unknown; exitCode?: number }, words = '') {
        super(textOrEmpty(answer.error) || words);
        this.isSilence = answer.exitCode === NOT_REACHED;
    }
}
