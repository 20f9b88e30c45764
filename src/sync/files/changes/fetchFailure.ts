import { textOrEmpty } from '@/utils/values/fields';
import { NOT_REACHED } from '../../ops/sessionFiles';
import type { Fetched } from '../printed/printedText';
import { TOO_LARGE } from './previewLimits';

/** Thrown when a file's changes could not be fetched. */
export class FetchFailure extends Error {
    /** The computer did not answer, which says nothing about the file: what is shown stays. */
    readonly isSilence: boolean;

    constructor(answer: { error?: unknown; exitCode?: number }, words = '') {
        super(textOrEmpty(answer.error) || words);
        this.isSilence = answer.exitCode === NOT_REACHED;
    }
}

/** `words` are for a failure for which the computer gave none. */
export function requireFetched<Content>(fetched: Fetched<Content>, words?: string): Content {
    if (fetched.kind === 'tooLarge') throw new FetchFailure({ error: TOO_LARGE });
    if (fetched.kind === 'failed') throw new FetchFailure(fetched, words);
    return fetched.content;
}
