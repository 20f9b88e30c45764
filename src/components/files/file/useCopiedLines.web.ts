import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { View } from 'react-native';
import { ROW_HEIGHT } from './codeText';
import { drawnLine } from './fileLines';
import type { UseCopiedLines } from './useCopiedLines.types';

interface Place {
    line: number;
    /** In the line as it is drawn. */
    column: number;
}

export const useCopiedLines: UseCopiedLines = (lines) => {
    const view = useRef<View>(null);
    const [held, setHeld] = useState<readonly number[]>([]);

    /** Returns undefined for a place between two blocks, where nobody can mark. */
    const placeOf = (node: Node | null, offset: number): Place | undefined => {
        const drawn = view.current as unknown as Element;
        const range = document.createRange();
        range.selectNodeContents(drawn);
        const side = node ? range.comparePoint(node, offset) : -1;
        if (side !== 0) return { line: side < 0 ? 0 : lines.length, column: 0 };
        const block = ([...drawn.children] as HTMLElement[]).find((child) => child.contains(node));
        const texts = [...(block?.children ?? [])];
        const text = texts.findIndex((child) => child.contains(node));
        if (!block || text < 0) return undefined;
        range.setStart(texts[text]!, 0);
        range.setEnd(node!, offset);
        const before = range.toString().split('\n');
        const line = Math.round(block.offsetTop / ROW_HEIGHT) + text + before.length - 1;
        return { line, column: before.at(-1)!.length };
    };
    const places = () => {
        const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!;
        return [placeOf(anchorNode, anchorOffset), placeOf(focusNode, focusOffset)] as const;
    };
    /**
     * Chromium ends "all" at the last letter that is drawn. From behind the lines such a marking also takes those that are
     * drawn later.
     */
    const takeRest = () => {
        const selection = getSelection()!;
        const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
        const drawn = view.current as unknown as Element;
        const rest = document.createRange();
        rest.selectNodeContents(drawn);
        if (!anchorNode || rest.comparePoint(anchorNode, anchorOffset) >= 0) return;
        if (rest.comparePoint(focusNode!, focusOffset) !== 0) return;
        rest.setStart(focusNode!, focusOffset);
        if (String(rest)) return;
        rest.setEndAfter(drawn);
        selection.extend(rest.endContainer, rest.endOffset);
    };
    const hold = useEffectEvent(() => {
        takeRest();
        const { anchorNode, focusNode } = getSelection()!;
        const drawn = [...(view.current as unknown as Element).children] as HTMLElement[];
        const marked = drawn.filter((block) => block.contains(anchorNode) || block.contains(focusNode));
        const next = marked.map((block) => Math.round(block.offsetTop / ROW_HEIGHT));
        setHeld((last) => (String(last) === String(next) ? last : next));
    });
    const copy = useEffectEvent((event: ClipboardEvent) => {
        // What is marked in a field is copied from there. Firefox keeps the marked lines beside it.
        if ((event.target as Element).matches('input, textarea')) return;
        // The browser tells only later what has been marked.
        takeRest();
        const [anchor, focus] = places();
        // A covered screen has no size.
        const isCovered = !(view.current as unknown as Element).getClientRects().length;
        if (!anchor || !focus || isCovered) return;
        const [from, to] = [anchor, focus].sort((a, b) => a.line - b.line || a.column - b.column) as [Place, Place];
        if (from.line === to.line && from.column === to.column) return;
        const copied = lines.slice(from.line, to.line + 1).map((line) => line.replace(/\r$/, ''));
        if (to.line < lines.length) copied.push(upTo(copied.pop()!, to.column));
        copied[0] = copied[0]!.slice(upTo(copied[0]!, from.column).length);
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

/** The part of a line that is drawn in so many letters. A long line is drawn only in part, but copied whole. */
function upTo(line: string, column: number): string {
    if (column >= drawnLine(line).length) return line;
    let length = 0;
    while (drawnLine(line.slice(0, length)).length < column) length++;
    return line.slice(0, length);
}
