import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { View } from 'react-native';
import { ROW_HEIGHT } from './codeText';
import { drawnLine, LONGEST_PARAGRAPH } from './fileLines';
import type { UseCopiedLines } from './useCopiedLines.types';

interface Place {
    line: number;
    /** In the line as it is drawn. */
    column: number;
}

export const useCopiedLines: UseCopiedLines = (lines, starts) => {
    const view = useRef<View>(null);
    const [held, setHeld] = useState<readonly number[]>([]);
    const longest = starts ? LONGEST_PARAGRAPH : undefined;

    const drawnBlocks = () => [...(view.current as unknown as Element).children] as HTMLElement[];
    const firstLineOf = (block: HTMLElement) =>
        starts ? starts[drawnBlocks().indexOf(block)]! : Math.round(block.offsetTop / ROW_HEIGHT);

    /** Returns undefined for a place between two blocks, where nobody can mark. */
    const placeOf = (node: Node, offset: number): Place | undefined => {
        const drawn = view.current as unknown as Element;
        const range = document.createRange();
        range.selectNodeContents(drawn);
        const side = range.comparePoint(node, offset);
        if (side !== 0) return { line: side < 0 ? 0 : lines.length, column: 0 };
        const block = drawnBlocks().find((child) => child.contains(node));
        const texts = [...(block?.children ?? [])];
        const text = texts.findIndex((child) => child.contains(node));
        if (!block || text < 0) return undefined;
        range.setStart(texts[text]!, 0);
        range.setEnd(node, offset);
        const before = range.toString().split('\n');
        const line = firstLineOf(block) + text + before.length - 1;
        return { line, column: before.at(-1)!.length };
    };
    const places = () => {
        const { startContainer, startOffset, endContainer, endOffset } = markedRange();
        return [placeOf(startContainer, startOffset), placeOf(endContainer, endOffset)] as const;
    };
    const hold = useEffectEvent(() => {
        const { startContainer, endContainer } = markedRange();
        const marked = drawnBlocks().filter((block) => block.contains(startContainer) || block.contains(endContainer));
        const next = marked.map(firstLineOf);
        setHeld((last) => (String(last) === String(next) ? last : next));
    });
    const copy = useEffectEvent((event: ClipboardEvent) => {
        // What is marked in a field is copied from there. Firefox keeps the marked lines beside it.
        if ((event.target as Element).matches('input, textarea')) return;
        const [from, to] = places();
        // A covered screen has no size.
        const isCovered = !(view.current as unknown as Element).getClientRects().length;
        if (!from || !to || isCovered) return;
        if (from.line === to.line && from.column === to.column) return;
        const copied = lines.slice(from.line, to.line + 1).map((line) => line.replace(/\r$/, ''));
        if (to.line < lines.length) copied.push(upTo(copied.pop()!, to.column, longest));
        copied[0] = copied[0]!.slice(upTo(copied[0]!, from.column, longest).length);
        event.clipboardData?.setData('text/plain', copied.join('\n'));
        event.preventDefault();
    });

    useEffect(() => {
        const tell = () => hold();
        const answer = (event: ClipboardEvent) => copy(event);
        document.addEventListener('selectionchange', tell);
        document.addEventListener('copy', answer);
        return () => {
            document.removeEventListener('selectionchange', tell);
            document.removeEventListener('copy', answer);
        };
    }, []);
    return { view, held };
};

/**
 * What is marked, or an empty range. Only among the composed ranges Chromium tells of "all" as it is: in its other answers
 * that ends at the last letter that was drawn, maybe even on the screen before.
 */
function markedRange(): AbstractRange {
    const selection = getSelection()!;
    if (selection.rangeCount === 0) return document.createRange();
    return selection.getComposedRanges?.()[0] ?? selection.getRangeAt(0);
}

/** The part of a line that is drawn in so many letters. A long line is drawn only in part, but copied whole. */
function upTo(line: string, column: number, longest?: number): string {
    if (column >= drawnLine(line, longest).length) return line;
    // Each tab is drawn as up to four blanks, and everything else as long as it is written.
    let length = Math.max(0, column - 3 * (line.split('\t').length - 1));
    while (drawnLine(line.slice(0, length), longest).length < column) length++;
    return line.slice(0, length);
}
