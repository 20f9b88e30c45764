import type { RowAtWork } from './rowAtWork.types';

/** Of a row without a label that is busy, Android says "busy" and nothing else, and goes on when it no longer is. */
export const rowAtWork: RowAtWork = (isAtWork, words) => ({ accessibilityHint: isAtWork ? words : undefined });
