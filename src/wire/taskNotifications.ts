/**
 * The position behind the block at the beginning of the text, or -1 if the text begins with no such block or never
 * closes it.
 */
function leadingBlockEnd(text: string, name: string): number {
    const opening = `<${name}>`;
    if (!text.startsWith(opening)) return -1;
    let depth = 0;
    for (const { 0: tag, index } of text.matchAll(new RegExp(`</?${name}>`, 'g'))) {
        depth += tag === opening ? 1 : -1;
        if (depth === 0) return index + tag.length;
    }
    return -1;
}

/**
 * Cuts off the blocks of one name at the beginning of a text; they may nest and follow one another. A text without such
 * a block comes back unchanged, with its leading white space.
 */
export function stripLeadingBlocks(text: string, name: string): string {
    let rest = text.trimStart();
    let removed = false;
    for (let end = leadingBlockEnd(rest, name); end >= 0; end = leadingBlockEnd(rest, name)) {
        rest = rest.slice(end).trimStart();
        removed = true;
    }
    return removed ? rest : text;
}

export const stripLeadingTaskNotificationWrappers = (text: string): string =>
    stripLeadingBlocks(text, 'task-notification');
