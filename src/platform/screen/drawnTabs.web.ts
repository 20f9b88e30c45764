import type { DrawTabs } from './drawnTabs.types';

/** A browser has tab stops, and what is selected there keeps its tabs. */
export const drawTabs: DrawTabs = (text) => text;
