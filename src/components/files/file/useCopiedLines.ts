import type { UseCopiedLines } from './useCopiedLines.types';

const nothing = { held: [] };

/** Android copies what a text shows, and tells nobody. */
export const useCopiedLines: UseCopiedLines = () => nothing;
