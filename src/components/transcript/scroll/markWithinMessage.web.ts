/**
 * In the page the newest entry comes first, so a marking that leaves its message would take all but the lines that were
 * swept. It ends at the edge of the message in which it began.
 */
export function markWithinMessage(list: HTMLElement, rowOf: (node: Node) => Element | undefined): () => void {
    let pointer = { clientX: 0, clientY: 0 };
    let clicks = 0;
    /** The pointer has gone above or below the message. From there Firefox may mark back to a table in it. */
    let hasLeft = false;
    const markedRow = () => {
        const { anchorNode } = getSelection()!;
        return anchorNode ? rowOf(anchorNode) : undefined;
    };
    const stay = () => {
        const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!;
        const row = markedRow();
        if (!row || (row.contains(focusNode) && !hasLeft)) return;
        const [node, offset] = edgeNear(row, pointer, clicks);
        if (node === focusNode && offset === focusOffset) return;
        getSelection()!.setBaseAndExtent(anchorNode!, anchorOffset, node, offset);
    };
    const release = () => {
        document.removeEventListener('selectionchange', stay);
        window.removeEventListener('mousemove', moved, { capture: true });
        window.removeEventListener('mouseup', end, { capture: true });
        window.removeEventListener('dragstart', release, { capture: true });
    };
    const moved = (event: MouseEvent) => {
        pointer = event;
        const edges = markedRow()?.getBoundingClientRect();
        hasLeft = !!edges && (event.clientY < edges.top || event.clientY >= edges.bottom);
        // A browser's own menu may keep to itself that the button came up.
        if (!event.buttons) release();
    };
    const end = () => {
        // The browser tells of the last movement only later.
        stay();
        release();
    };
    const begin = (event: MouseEvent) => {
        pointer = event;
        clicks = event.detail;
        hasLeft = false;
        document.addEventListener('selectionchange', stay);
        window.addEventListener('mousemove', moved, { capture: true });
        window.addEventListener('mouseup', end, { capture: true });
        // Marked text that is dragged away stays marked as it was, of which the browser may tell only now.
        window.addEventListener('dragstart', release, { capture: true });
    };
    list.addEventListener('mousedown', begin);
    return () => {
        release();
        list.removeEventListener('mousedown', begin);
    };
}

/**
 * The place in a message that is nearest to a pointer outside: one of its ends, or the line beside the pointer. Three
 * clicks mark a paragraph up to where the next one begins, so the last one of a message leaves it under the pointer.
 */
function edgeNear(
    row: Element,
    { clientX, clientY }: { clientX: number; clientY: number },
    clicks: number,
): [Node, number] {
    const { top, bottom, left, right } = row.getBoundingClientRect();
    if (clientY < top) return [row, 0];
    const beside = clicks < 3 && clientY < bottom && caretAt(Math.max(left + 1, Math.min(clientX, right - 1)), clientY);
    return beside && row.contains(beside[0]) ? beside : [row, row.childNodes.length];
}

/** Older browsers know only one of the two ways to ask. */
function caretAt(x: number, y: number): [Node, number] | undefined {
    const place = document.caretPositionFromPoint?.(x, y);
    if (place) return [place.offsetNode, place.offset];
    const range = document.caretRangeFromPoint?.(x, y);
    return range ? [range.startContainer, range.startOffset] : undefined;
}
