import type { ClearShownContent } from './shownContent.types';

/** The browser looks after its pictures itself. */
export const clearShownContent: ClearShownContent = async () => {};
