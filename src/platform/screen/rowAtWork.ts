import type { RowAtWork } from './rowAtWork.types';

/**
 * Not `accessibilityState.busy`: of a busy row without a label Android says only "busy", and still does when the row no
 * longer is.
 */
export const rowAtWork: RowAtWork = (isAtWork, words) => ({ accessibilityHint: isAtWork ? words : undefined });
