import { fieldsOf } from '@/utils/values/fields';
import type { ClaudeOutput } from './rawRecord';

/** What somebody has typed at the computer, among all that Claude Code writes in their name. */

const PROGRAM = new Set<unknown>(['auto-continuation', 'peer']);

/**
 * Whether Claude Code itself, or another agent, has said this. Only what is known to be theirs counts: words of the
 * person must not be lost.
 */
export function isSaidByProgram({
    origin,
    promptSource,
    isSynthetic,
}: Extract<ClaudeOutput, { type: 'user' }>): boolean {
    return isSynthetic === true || promptSource === 'system' || PROGRAM.has(fieldsOf(origin).kind);
}

/** Only newer versions tell. */
export const isSaidByPerson = ({ origin }: Extract<ClaudeOutput, { type: 'user' }>): boolean =>
    fieldsOf(origin).kind === 'human';

/**
 * What was typed while the agent worked: it waits in a queue, in which other programs put their messages too. Older
 * versions name no origin, as only people wrote prompts then.
 */
export function queuedWords(attachment: unknown): string | undefined {
    const { type, commandMode, origin, prompt } = fieldsOf(attachment);
    const isPrompt = type === 'queued_command' && (commandMode ?? 'prompt') === 'prompt';
    if (!isPrompt || (fieldsOf(origin).kind ?? 'human') !== 'human') return undefined;
    if (!Array.isArray(prompt)) return typeof prompt === 'string' ? prompt : undefined;
    const texts = prompt.map((block) => fieldsOf(block).text);
    return texts.filter((text) => typeof text === 'string').join('\n');
}

const PASTE_TAG = /\n?<\/pasted_content id="([^"<>\n]*)">|<pasted_content id="([^"<>\n]*)">\n?/g;

/**
 * Takes the tags off what was pasted, with the lines on which they stand alone. Whatever is between them stays as it
 * is, also if it holds such tags itself.
 */
export function withoutPasteTags(text: string): string {
    const tags = [...text.matchAll(PASTE_TAG)];
    const lastEnds = new Map(tags.map(({ 1: closed, index }) => [closed, index]));
    let rest = '';
    let from = 0;
    let open: string | undefined;
    for (const { 0: tag, 1: closed, 2: opened, index } of tags) {
        const isTaken =
            open === undefined ? opened !== undefined && (lastEnds.get(opened) ?? -1) > index : closed === open;
        if (!isTaken) continue;
        open = opened;
        rest += text.slice(from, index);
        from = index + tag.length;
    }
    return rest + text.slice(from);
}
