import { LONGEST_DRAWN } from '@/diff/rows/geometry';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { isAwaitingPermission } from './isAwaitingPermission';
import { getToolSummaryCategory } from './toolCategories';

function hasLongLine(input: unknown): boolean {
    if (typeof input === 'object' && input !== null) return Object.values(input).some(hasLongLine);
    if (typeof input !== 'string') return false;
    let start = 0;
    for (let end = input.indexOf('\n'); end >= 0; end = input.indexOf('\n', start)) {
        if (end - start > LONGEST_DRAWN) return true;
        start = end + 1;
    }
    return input.length - start > LONGEST_DRAWN;
}

/** Whether an edit that waits for permission has a line so long that a diff would draw only its start. */
export const outgrowsDiff = (tool: ToolCall): boolean =>
    isAwaitingPermission(tool) && getToolSummaryCategory(tool.name) === 'edit' && hasLongLine(tool.input);
