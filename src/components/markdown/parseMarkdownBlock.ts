import type { BlockBoundary, MarkdownBlock, MarkdownListItem, MarkdownNumberedItem } from './markdownTypes';
import { parseMarkdownSpans } from './parseMarkdownSpans';
import { nextWrittenLine, parseMarkdownTable } from './parseMarkdownTable';

const HEADER = /^(#{1,6}) (.*)$/s;
/**
 * The line that opens a block of code, which may be the first thing in an item of a list. With more backticks further on
 * it would be inline code.
 */
const FENCE = /^((?:[-*+]\s+|\d+\.\s+)?)(`{3,})([^`]*)$/;
const RULES = new Set(['---', '***', '___']);
const IMAGE = /^!\[([^\]]*)\]\((\S+|[^)]+)\)$/;
const NUMBERED_ITEM = /^(\d+)\.\s+(.*)$/s;
const BULLET_ITEM = /^[-*+]\s+(.*)$/s;

/** The offset of each line, and of the text's end after the last one. */
function offsetsOfLines(lines: string[]): number[] {
    const offsets = [0];
    let offset = 0;
    for (const line of lines) {
        offset += line.length + 1;
        offsets.push(offset);
    }
    offsets[lines.length] = offset - 1;
    return offsets;
}

/** The first line from `from` on that closes a block, or the line count when the block is still open. */
function closingLine(lines: string[], from: number, closes: (trimmed: string) => boolean): number {
    let index = from;
    while (index < lines.length && !closes(lines[index]?.trim() ?? '')) index++;
    return index;
}

/** How many blanks the line has in common with the indent. */
function commonIndent(line: string, indent: string): number {
    let common = 0;
    while (common < indent.length && line[common] === indent[common]) common++;
    return common;
}

/**
 * The code without the blanks that stand before it because of its fence. Some agents indent the fence only: how far the
 * code is indented, its first line with any text shows.
 */
function withoutIndent(lines: string[], fenceIndent: string): string[] {
    const first = lines.find((line) => line.trim());
    const indent = fenceIndent.slice(0, commonIndent(first ?? '', fenceIndent));
    return lines.map((line) => line.slice(commonIndent(line, indent)));
}

function optionOnLine(line: string): string | null {
    const start = line.indexOf('<option>');
    const end = start < 0 ? -1 : line.indexOf('</option>', start);
    return end < 0 ? null : line.slice(start + '<option>'.length, end);
}

/** A tab is one step, like two blanks. */
function depthOf(line: string): number {
    const indent = line.slice(0, line.length - line.trimStart().length);
    return Math.floor(indent.replaceAll('\t', '  ').length / 2);
}

/** The items on this and the directly following lines, and the line after them. */
function readList<Item extends MarkdownListItem>(
    lines: string[],
    first: number,
    pattern: RegExp,
    item: (match: RegExpExecArray, depth: number) => Item,
): { items: Item[]; next: number } {
    const items: Item[] = [];
    let next = first;
    for (; next < lines.length; next++) {
        const line = lines[next] ?? '';
        const match = pattern.exec(line.trim());
        if (!match || FENCE.test(line.trim())) break;
        items.push(item(match, depthOf(line)));
    }
    return { items, next };
}

/**
 * The blocks of a text. Every line that opens no other block is a paragraph of its own. `onBlock` hears where each
 * block lies, as it is added.
 */
export function parseMarkdownBlock(text: string, onBlock?: (boundary: BlockBoundary) => void): MarkdownBlock[] {
    const lines = text.split('\n');
    const offsets = onBlock ? offsetsOfLines(lines) : [];
    const lastLine = lines.length - 1;
    const blocks: MarkdownBlock[] = [];
    let index = 0;

    /**
     * Adds the block that took the lines up to `next`. `settledBy` is the line that shows where the block ends. The
     * block is final once this line is complete, and the last line of the text may still grow.
     */
    function pushBlock(block: MarkdownBlock, next: number, settledBy: number): void {
        blocks.push(block);
        onBlock?.({ start: offsets[index] ?? 0, end: offsets[next] ?? 0, terminated: settledBy < lastLine });
        index = next;
    }

    while (index < lines.length) {
        const line = lines[index] ?? '';
        const trimmed = line.trim();

        const header = HEADER.exec(line);
        if (header?.[1]) {
            const level = header[1].length as 1 | 2 | 3 | 4 | 5 | 6;
            const content = parseMarkdownSpans((header[2] ?? '').trim(), true);
            pushBlock({ type: 'header', level, content }, index + 1, index);
            continue;
        }

        const [, marker = '', fence, info = ''] = FENCE.exec(trimmed) ?? [];
        if (fence) {
            const indent = line.slice(0, line.indexOf(trimmed)) + ' '.repeat(marker.length);
            const closing = closingLine(lines, index + 1, (other) => other.startsWith(fence) && /^`+$/.test(other));
            const language = info.trim() || null;
            const content = withoutIndent(lines.slice(index + 1, closing), indent).join('\n');
            pushBlock({ type: 'code-block', language, content }, Math.min(closing + 1, lines.length), closing);
            continue;
        }

        if (RULES.has(trimmed)) {
            pushBlock({ type: 'horizontal-rule' }, index + 1, index);
            continue;
        }

        if (trimmed.startsWith('<options>')) {
            const closing = closingLine(lines, index + 1, (other) => other === '</options>');
            const next = Math.min(closing + 1, lines.length);
            const items = lines
                .slice(index + 1, closing)
                .map(optionOnLine)
                .filter((item) => item !== null);
            if (items.length > 0) pushBlock({ type: 'options', items }, next, closing);
            index = next;
            continue;
        }

        const image = IMAGE.exec(trimmed);
        if (image) {
            pushBlock({ type: 'image', alt: image[1] ?? '', url: (image[2] ?? '').trim() }, index + 1, index);
            continue;
        }

        if (NUMBERED_ITEM.test(trimmed)) {
            const { items, next } = readList(
                lines,
                index,
                NUMBERED_ITEM,
                (match, depth): MarkdownNumberedItem => ({
                    number: Number(match[1]),
                    depth,
                    spans: parseMarkdownSpans(match[2] ?? '', false),
                }),
            );
            pushBlock({ type: 'numbered-list', items }, next, next);
            continue;
        }

        if (BULLET_ITEM.test(trimmed)) {
            const { items, next } = readList(lines, index, BULLET_ITEM, (match, depth) => ({
                depth,
                spans: parseMarkdownSpans(match[1] ?? '', false),
            }));
            pushBlock({ type: 'list', items }, next, next);
            continue;
        }

        const mayBeTable = trimmed.includes('|');
        const table = mayBeTable ? parseMarkdownTable(lines, index) : null;
        if (table) {
            pushBlock(table.block, table.next, table.settledBy);
            continue;
        }

        // The next line may still turn a paragraph with a bar into the head of a table.
        if (trimmed) {
            const content = parseMarkdownSpans(trimmed, false);
            pushBlock({ type: 'text', content }, index + 1, mayBeTable ? nextWrittenLine(lines, index + 1) : index);
        } else {
            index++;
        }
    }
    return blocks;
}
