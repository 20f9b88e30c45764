import type { DiffListItem } from './diffListItem';

export interface FetchOptions {
    /** What was fetched before. A long text or picture that is still the same is not fetched again. */
    held?: Pick<DiffListItem, 'source' | 'image'>;
    /** After this signal no more pieces are fetched. */
    signal?: AbortSignal;
}
