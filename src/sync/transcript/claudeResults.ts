import { fieldsOf, textOrEmpty } from '@/utils/values/fields';

const [OPENING, CLOSING] = ['<system-reminder>', '</system-reminder>'];

/** Claude Code ends some results with reminders for the model. */
function withoutReminders(text: string): string {
    for (let rest = text; ; ) {
        const words = rest.trimEnd();
        const start = words.endsWith(CLOSING) ? words.lastIndexOf(OPENING) : -1;
        if (start < 0 || (start > 0 && words[start - 1] !== '\n')) return rest;
        rest = words.slice(0, start).trimEnd();
    }
}

/** What the model was told of a call's result: a text, or a list of blocks. */
export function wordsOfResult(content: unknown): string {
    if (typeof content === 'string') return withoutReminders(content);
    if (!Array.isArray(content)) return '';
    const texts = content.map((block) => fieldsOf(block).text).filter((text) => typeof text === 'string');
    return withoutReminders(texts.join('\n'));
}

/**
 * Only these words tell of a command that it goes on in the background. They become the member `note` of its result,
 * without the output that they may begin with.
 */
export function withBackgroundNote(structured: unknown, words: string): unknown {
    const result = fieldsOf(structured);
    if (!result.backgroundTaskId) return structured;
    let note = words.trim();
    for (const printed of [result.stdout, result.stderr]) {
        const output = textOrEmpty(printed).trim();
        if (note.startsWith(output)) note = note.slice(output.length).trimStart();
    }
    return note ? { ...result, note } : structured;
}
