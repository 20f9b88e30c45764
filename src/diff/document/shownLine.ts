import { expandTabs } from '@/utils/strings/expandTabs';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/** A line as it is drawn: with blanks in place of tabs, and nothing that deceives its reader, such as a break within. */
export const shownLine = (text: string, tabWidth: number): string =>
    expandTabs(markTurningSigns(text).replaceAll('\n', '\uFFFD'), tabWidth);
