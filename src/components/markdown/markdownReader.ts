import type { MarkdownBlock } from './markdownTypes';
import { type MarkdownParseResult, parseMarkdownStream } from './parseMarkdownStream';

/** Reads a text that grows, parsing only what is new. A text of another message is read from its start. */
export function createMarkdownReader(): (markdown: string, messageId?: string) => MarkdownBlock[] {
    let held: { messageId?: string; result: MarkdownParseResult } | null = null;
    return (markdown, messageId) => {
        const previous = held?.messageId === messageId ? held?.result : null;
        held = { messageId, result: parseMarkdownStream(markdown, previous) };
        return held.result.blocks;
    };
}
