/** The position behind the block that the text begins with, or -1 when it begins with none or never closes it. */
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
 * Cuts off the blocks of one name that a text begins with; they may nest and follow one another. A text without one
 * comes back as it was, its leading white space included.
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
