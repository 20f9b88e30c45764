import type { BlockBoundary, MarkdownBlock } from './markdownTypes';
import { parseMarkdownBlock } from './parseMarkdownBlock';

/** The blocks of a text, and what it takes to go on from here when the text grows at its end. */
export interface MarkdownParseResult {
    markdown: string;
    blocks: MarkdownBlock[];
    /** Offsets into `markdown`, and whether the block is final: one for each block. */
    blockStarts: number[];
    blockEnds: number[];
    blockTerminated: boolean[];
    /** How much text this call parsed. */
    parsedCharacters: number;
    /** How many leading blocks this call did not parse. */
    reusedBlocks: number;
    fullParse: boolean;
}

/** Parses the text that follows the first `kept` blocks of the previous result. */
function parseRest(markdown: string, previous: MarkdownParseResult | null, kept: number): MarkdownParseResult {
    const offset = previous?.blockEnds[kept - 1] ?? 0;
    const result: MarkdownParseResult = {
        markdown,
        blocks: previous?.blocks.slice(0, kept) ?? [],
        blockStarts: previous?.blockStarts.slice(0, kept) ?? [],
        blockEnds: previous?.blockEnds.slice(0, kept) ?? [],
        blockTerminated: previous?.blockTerminated.slice(0, kept) ?? [],
        parsedCharacters: markdown.length - offset,
        reusedBlocks: kept,
        fullParse: kept === 0,
    };
    const boundaries: BlockBoundary[] = [];
    const parsed = parseMarkdownBlock(markdown.slice(offset), (boundary) => boundaries.push(boundary));
    boundaries.forEach(({ start, end, terminated }, position) => {
        const index = kept + position;
        result.blockStarts.push(offset + start);
        result.blockEnds.push(offset + end);
        result.blockTerminated.push(terminated);
        result.blocks.push(parsed[position] as MarkdownBlock);
        const before = previous?.blocks[index];
        const now = result.blocks[index];
        if (before?.type !== now?.type || previous?.blockStarts[index] !== result.blockStarts[index]) return;
        // A block of the same type that took the same lines before is the same block, final or not. It keeps its
        // object, so that its view does not render again.
        if (previous?.blockEnds[index] === result.blockEnds[index]) result.blocks[index] = before as MarkdownBlock;
        // In a table that grows only the last row may have changed. The others are not measured again.
        else if (before?.type === 'table' && now?.type === 'table') {
            now.rows = now.rows.map((row, at) => (at < before.rows.length - 1 ? (before.rows[at] ?? row) : row));
        }
    });
    return result;
}

/**
 * The blocks of a text of which `previous` may be an earlier state. Blocks that were final then are taken over as
 * the same records, and only the text after them is parsed.
 */
export function parseMarkdownStream(markdown: string, previous?: MarkdownParseResult | null): MarkdownParseResult {
    if (previous?.markdown === markdown) {
        return { ...previous, parsedCharacters: 0, reusedBlocks: 0, fullParse: false };
    }
    if (!previous || !markdown.startsWith(previous.markdown)) return parseRest(markdown, null, 0);
    const open = previous.blockTerminated.indexOf(false);
    return parseRest(markdown, previous, open < 0 ? previous.blocks.length : open);
}
