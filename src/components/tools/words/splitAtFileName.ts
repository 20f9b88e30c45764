import type { ToolCall } from '@/sync/transcript/messageTypes';
import { readFromLeft } from '@/utils/strings/readFromLeft';
import { oneLine } from './oneLine';
import { getToolSummaryCategory, isTerminalToolName } from './toolCategories';
import { getToolSummaryDetail } from './toolLabels';

/** A text with this many characters fits into any row. */
const ALWAYS_FITS = 24;

/** A text as one line, in two pieces where it is long and ends in the name of the file that the call reads or edits. */
export function splitAtFileName(text: string, { name, input }: ToolCall): [start: string, fileName?: string] {
    const line = isTerminalToolName(name) ? readFromLeft(oneLine(text)) : oneLine(text);
    const seam = Math.max(line.lastIndexOf('/'), line.lastIndexOf('\\'));
    const category = getToolSummaryCategory(name);
    if (line.length <= ALWAYS_FITS || seam <= 0 || (category !== 'read' && category !== 'edit')) return [line];
    const fileName = line.slice(seam);
    return getToolSummaryDetail({ name, input })?.endsWith(fileName) ? [line.slice(0, seam), fileName] : [line];
}
