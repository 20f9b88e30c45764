const OPENING = '<task-notification>';
const TAGS = /<\/?task-notification>/g;

/** The position behind the block that the text begins with, or -1 when it begins with none or never closes it. */
function leadingBlockEnd(text: string): number {
    if (!text.startsWith(OPENING)) return -1;
    let depth = 0;
    for (const { 0: tag, index } of text.matchAll(TAGS)) {
        depth += tag === OPENING ? 1 : -1;
        if (depth === 0) return index + tag.length;
    }
    return -1;
}

/**
 * Cuts off the task notifications that a text begins with; they may nest and follow one another. A text without one
 * comes back as it was, its leading white space included.
 */
export function stripLeadingTaskNotificationWrappers(text: string): string {
    let rest = text.trimStart();
    let removed = false;
    for (let end = leadingBlockEnd(rest); end >= 0; end = leadingBlockEnd(rest)) {
        rest = rest.slice(end).trimStart();
        removed = true;
    }
    return removed ? rest : text;
}
