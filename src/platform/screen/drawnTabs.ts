import { expandTabs } from '@/utils/strings/expandTabs';
import type { DrawTabs } from './drawnTabs.types';

/** Android's tab stops are 20 pixels apart, which is less than a letter. So tabs are drawn as blanks. */
export const drawTabs: DrawTabs = (text) => expandTabs(text, 4);
