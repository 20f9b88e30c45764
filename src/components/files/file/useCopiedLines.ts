import type { UseCopiedLines } from './useCopiedLines.types';

/** Android copies what a text shows, and tells nobody. */
export const useCopiedLines: UseCopiedLines = () => undefined;
