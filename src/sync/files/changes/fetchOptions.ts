import type { DiffListItem } from './diffListItem';

export interface FetchOptions {
    /** What is already there. What is long and still the same is not fetched again. */
    held?: Pick<DiffListItem, 'source' | 'image'>;
    /** After it no more pieces are asked for. */
    signal?: AbortSignal;
}
