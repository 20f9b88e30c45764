import type { MarkdownBlock } from './markdownTypes';

/** Each block is counted once: it stays the same object while the text grows below it. */
const counted = new WeakMap<MarkdownBlock, number>();

function count(block: MarkdownBlock): number {
    if (block.type === 'table') return 1 + block.rows.length;
    return block.type === 'code-block' ? 1 + block.content.split('\n').length : 1;
}

/** How much there is to draw in a block, counted in paragraphs. */
export function blockWeight(block: MarkdownBlock): number {
    const known = counted.get(block);
    if (known !== undefined) return known;
    const weight = count(block);
    counted.set(block, weight);
    return weight;
}
