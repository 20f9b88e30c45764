import { expandTabs } from '@/utils/strings/expandTabs';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/**
 * A line as it is drawn: tabs become blanks, and what could deceive the reader becomes visible, such as a line break
 * inside.
 */
export const shownLine = (text: string, tabWidth: number): string =>
    expandTabs(markTurningSigns(text).replaceAll('\n', '\uFFFD'), tabWidth);
