import type { MarkdownBlock } from './markdownTypes';

/** A block stays the same while the text goes on below it. */
const counted = new WeakMap<MarkdownBlock, number>();

function count(block: MarkdownBlock): number {
    if (block.type === 'table') return 1 + block.rows.length;
    return block.type === 'code-block' ? 1 + block.content.split('\n').length : 1;
}

/** As how many paragraphs a block is drawn. */
export function blockWeight(block: MarkdownBlock): number {
    const known = counted.get(block);
    if (known !== undefined) return known;
    const weight = count(block);
    counted.set(block, weight);
    return weight;
}
