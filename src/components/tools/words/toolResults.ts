import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { t } from '@/text/t';
import { withoutTerminalCodes } from '@/utils/strings/withoutTerminalCodes';
import { fieldsOf } from '@/utils/values/fields';
import { listOf, nonEmptyText, textOf } from './inputValues';
import { readableJson } from './readableJson';
import { readJson } from './readJson';
import { getToolSummaryCategory } from './toolCategories';

/**
 * A text as it is, any other value as JSON for people. Many results are lists of blocks, in which texts stand beside
 * pictures.
 */
export function toolResultText(value: unknown): string | undefined {
    if (value === undefined || value === null) return undefined;
    if (typeof value === 'string') return value;
    const texts = listOf(value).map((block) => textOf(fieldsOf(block).text));
    if (!texts.some((text) => text !== undefined)) return readableJson(value);
    return texts.map((text, index) => text ?? readableJson(listOf(value)[index])).join('\n');
}

/** Some results hold their blocks beside a mark of whether the call has failed. */
function blocksIn(result: unknown): unknown {
    const { content } = fieldsOf(result);
    return listOf(content).some((block) => nonEmptyText(fieldsOf(block).text)) ? content : result;
}

const [WHOLE_ELSEWHERE, END_OF_NOTE] = ['<persisted-output>', '</persisted-output>'];

/** Of a long output, some results hold the beginning only, with a note on where to find the whole. */
function withoutNoteTags(text: string): string {
    const [start, end] = [text.trimStart(), text.trimEnd()];
    if (!start.startsWith(WHOLE_ELSEWHERE) || !end.endsWith(END_OF_NOTE)) return text;
    return text.slice(text.length - start.length + WHOLE_ELSEWHERE.length, end.length - END_OF_NOTE.length).trim();
}

const isTextBlock = (block: unknown): boolean => {
    const { type, text } = fieldsOf(block);
    return type === 'text' && typeof text === 'string';
};

/** The pages that a search has found, and what is said of them. */
function foundPages(results: readonly unknown[]): string {
    const told = results.flatMap((entry) => [
        ...listOf(fieldsOf(entry).content).map((page) => {
            const { title, url } = fieldsOf(page);
            return [title, url].filter(nonEmptyText).join('\n');
        }),
        textOf(entry) ?? '',
    ]);
    return told.filter(Boolean).join('\n\n');
}

/** Whether a list names nothing. A search may answer with an entry for each of its tries, which holds its own list. */
const isEmptyList = (list: unknown): boolean =>
    listOf(list).every((entry) => {
        const { content } = fieldsOf(entry);
        return entry === '' || (Array.isArray(content) && content.length === 0);
    });

/**
 * What a tool has read or found, which may be nothing. The other members of its result are figures, or repeat what was
 * asked. Undefined if the result tells something else: that it is too early, what went wrong, or what nobody here knows.
 */
function findings(result: unknown): string | undefined {
    const { file, content, result: answer, task, filenames, results, new_source: cell, error } = fieldsOf(result);
    const { output, status = 'completed' } = fieldsOf(task);
    const names = Array.isArray(filenames) ? filenames.filter(nonEmptyText).join('\n') : undefined;
    const pages = Array.isArray(results) ? foundPages(results) : undefined;
    const texts = [fieldsOf(file).content, content, answer, output, names, pages, cell].map(textOf);
    const isNothing = status === 'completed' && !error && isEmptyList(filenames) && isEmptyList(results);
    return texts.find(Boolean) ?? (isNothing ? texts.find((text) => text === '') : undefined);
}

/** What a call has put out, in plain words where it has any. */
export function toolOutputText({ name, result }: Pick<ToolCall, 'name' | 'result'>): string {
    const category = getToolSummaryCategory(name);
    // Nobody knows which members matter to a tool that the app has never heard of.
    const found = category === 'other' ? undefined : findings(result);
    const output = found ?? blocksIn(result);
    const isText = typeof output === 'string' || Array.isArray(output);
    const text = isText ? withoutNoteTags(toolResultText(output) ?? '') : undefined;
    // A file is shown as it is.
    if (text !== undefined && category === 'read') return text;
    const value = text === undefined ? output : readJson(text);
    // Codex hands on the blocks of an MCP server's answer as a text.
    const blocks = text === undefined ? [] : listOf(value);
    if (blocks.length > 0 && blocks.every(isTextBlock)) return toolOutputText({ name, result: value });
    return value === undefined ? withoutTerminalCodes(text ?? '') : readableJson(value, withoutTerminalCodes);
}

const OPENING_TAG = '<tool_use_error>';
const CLOSING_TAG = '</tool_use_error>';

/** A harness that refuses to run a call wraps its reason in a tag, somewhere in the result. */
export function parseToolUseError(result: unknown): { isToolUseError: boolean; errorMessage: string | null } {
    const text = textOf(result) ?? '';
    const start = text.indexOf(OPENING_TAG);
    const end = start < 0 ? -1 : text.indexOf(CLOSING_TAG, start);
    if (end < 0) return { isToolUseError: false, errorMessage: null };
    return { isToolUseError: true, errorMessage: text.slice(start + OPENING_TAG.length, end).trim() };
}

/** What a call that failed or was refused gives as the reason, in plain words where there are any. */
export function toolErrorText(result: unknown): string | undefined {
    const { errorMessage } = parseToolUseError(result);
    const { error, stderr } = fieldsOf(result);
    return (
        errorMessage || getRefusalWords(result) || textOf(error) || textOf(stderr) || toolResultText(blocksIn(result))
    );
}

export interface TerminalResult {
    stdout?: string;
    stderr?: string;
    error?: string;
    /** What there is to know beside the output: that the command goes on, or where all of its output is. */
    note?: string;
}

export function getTerminalToolResult({ result, state }: Pick<ToolCall, 'result' | 'state'>): TerminalResult {
    const fields = fieldsOf(result);
    const stdout = textOf(fields.stdout) || (textOf(fields.output) ?? textOf(fields.stdout));
    const stderr = textOf(fields.stderr);
    // Before a command has put out anything, only the rest of the result tells that it goes on.
    const isSilent = !stdout && !stderr && fields.status === 'running';
    const hasStreams = !isSilent && (stdout !== undefined || stderr !== undefined);
    const path = nonEmptyText(fields.persistedOutputPath);
    const words = !hasStreams && state === 'completed' ? toolResultText(result) : undefined;
    return {
        stdout: words === undefined ? stdout : withoutNoteTags(words),
        stderr,
        // If there are streams, they are already shown, and the whole result would repeat them.
        error: state === 'error' ? toolErrorText(fields.error ?? (hasStreams ? undefined : result)) : undefined,
        note: path ? t('tools.fullView.wholeOutput', { path }) : nonEmptyText(fields.note),
    };
}
