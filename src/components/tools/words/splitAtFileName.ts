import type { ToolCall } from '@/sync/transcript/messageTypes';
import { readFromLeft } from '@/utils/strings/readFromLeft';
import { oneLine } from './oneLine';
import { getToolSummaryCategory, isTerminalToolName } from './toolCategories';
import { getToolSummaryDetail } from './toolLabels';

/** A text with this many characters fits into any row. */
const ALWAYS_FITS = 24;
/** "Read: " and the like stay whole. Longer words of the agent's own are cut together with the folders. */
const LONGEST_START = 16;
/** What may follow a file's name: the number of its edits. */
const COUNT = /^(?: \([^/\\]*\))?$/;

const lastSeam = (path: string) => Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'));

/**
 * A text as one line, in three pieces where it is long and ends in the path of the file that the call reads or edits:
 * what stands before the path, its folders, and the file's name.
 */
export function splitAtFileName(
    text: string,
    { name, input }: ToolCall,
): [start: string, folders?: string, fileName?: string] {
    const line = isTerminalToolName(name) ? readFromLeft(oneLine(text)) : oneLine(text);
    const category = getToolSummaryCategory(name);
    if (line.length <= ALWAYS_FITS || (category !== 'read' && category !== 'edit')) return [line];
    // In the line the path may begin in the session's folder.
    const path = oneLine(getToolSummaryDetail({ name, input }) ?? '');
    const seamInPath = lastSeam(path);
    const fileName = path.slice(seamInPath);
    const seam = seamInPath < 0 ? -1 : line.lastIndexOf(fileName);
    if (seam <= 0 || !COUNT.test(line.slice(seam + fileName.length))) return [line];
    let start = seam;
    while (start > 0 && line[start - 1] === path[seamInPath - seam + start - 1]) start--;
    if (start > LONGEST_START) start = 0;
    // A browser would drop a plain blank at the end of a piece.
    return [line.slice(0, start).replace(/ $/, '\u00A0'), line.slice(start, seam), line.slice(seam)];
}
