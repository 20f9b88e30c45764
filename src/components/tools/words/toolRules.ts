/*
 * Small rules without state read a call's input and turn it into a line of text, or tell whether
 * the call has nothing to show yet. A text rule returns undefined when it finds nothing to name.
 * Whole paths pass through shown, which resolves them against the metadata, while describeFiles
 * cuts the first of several paths to its base name and counts the others.
 */
import type { Message, ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { t } from '@/text/t';
import { fieldsOf } from '@/utils/values/fields';
import type { Metadata } from '@/wire/metadata';
import { getEditPieces } from './editPieces';
import { firstOf, listOf, nonEmptyText, textOf, trimmedText } from './inputValues';
import { getPatchFiles } from './patches/getPatchChanges';
import { unifiedDiffFiles } from './patches/unifiedDiff';
import { baseName, resolvePath } from './resolvePath';

/** The longer rules of the catalogue: how a call's input becomes its title, subtitle and status. */

export interface TitleContext {
    tool: ToolCall;
    metadata: Metadata | null | undefined;
}
export type TextRule = (context: TitleContext) => string | undefined;
export type MinimalRule = (context: TitleContext & { messages: readonly Message[] }) => boolean;

export const inputOf = ({ tool }: TitleContext) => fieldsOf(tool.input);

/**
 * A missing path stays undefined, which lets geminiEditedFile go on to the title with ??.
 */
const shown = (path: string | undefined, { metadata }: TitleContext) =>
    path === undefined ? undefined : resolvePath(path, metadata);

export const pathIn =
    (key: string): TextRule =>
    (call) =>
        shown(textOf(inputOf(call)[key]), call);

export const firstLocation: TextRule = (call) => shown(nonEmptyText(firstOf(inputOf(call).locations).path), call);

/** The file, and the number of its edits where there are several. */
export const editedFile: TextRule = (call) => {
    const path = pathIn('file_path')(call);
    const count = listOf(inputOf(call).edits).length;
    // Three edits give the path with the count 3, a single edit the path alone. Without a path the
    // edits are not mentioned.
    return path !== undefined && count > 1 ? t('tools.desc.multiEditEdits', { path, count }) : path;
};

export const fetchedHost: TextRule = (call) => {
    try {
        // The constructor throws on an empty text or one without a scheme, hence the catch. A
        // data: URL parses but has an empty hostname, which becomes undefined too.
        return new URL(textOf(inputOf(call).url) ?? '').hostname || undefined;
    } catch {
        return undefined;
    }
};

export const geminiEditedFile: TextRule = (call) => {
    const input = inputOf(call);
    // The title comes last: it is the agent's own wording, and need not name the file.
    const path = nonEmptyText(getEditPieces(input)[0]?.path) ?? nonEmptyText(input.path);
    return shown(path, call) ?? nonEmptyText(fieldsOf(input.toolCall).title);
};

/** The only step of a command that just reads one file. Empty for any other command. */
function onlyRead(call: TitleContext): Record<string, unknown> {
    const steps = listOf(inputOf(call).parsed_cmd);
    // With two steps, say a read piped into a search, the name of the file read would not describe
    // the command, so the callers get an empty record and find neither name nor cmd.
    return steps.length === 1 && firstOf(steps).type === 'read' ? firstOf(steps) : {};
}

export const codexReadFile: TextRule = (call) => shown(nonEmptyText(onlyRead(call).name), call);

export const codexCommand: TextRule = (call) => {
    const read = nonEmptyText(onlyRead(call).cmd);
    // A command of 50 characters stays whole; one of 60 becomes its first 50 and three dots.
    if (read) return read.length > 50 ? `${read.slice(0, 50)}...` : read;
    // The first parsed step stands for a command of several steps, and the raw command is used
    // only if that step has no text.
    return nonEmptyText(firstOf(inputOf(call).parsed_cmd).cmd) ?? stringifyToolCommand(inputOf(call).command);
};

function describeFiles([first, ...others]: string[], call: TitleContext): string | undefined {
    if (first === undefined) return undefined;
    const file = baseName(resolvePath(first, call.metadata));
    // The count leaves out the named file: for three files it is 2.
    return others.length > 0 ? t('tools.desc.modifyingMultipleFiles', { file, count: others.length }) : file;
}

export const patchedFiles: TextRule = (call) => describeFiles(getPatchFiles(call.tool.input), call);

/**
 * The changes are keyed by path, so the keys alone name the files.
 */
export const geminiPatchedFiles: TextRule = (call) => describeFiles(Object.keys(fieldsOf(inputOf(call).changes)), call);

export const diffedFile: TextRule = (call) =>
    describeFiles(unifiedDiffFiles(textOf(inputOf(call).unified_diff) ?? ''), call);

export const geminiDiffedFile: TextRule = (call) => {
    const file = nonEmptyText(inputOf(call).filePath);
    return file ? baseName(file) : diffedFile(call);
};

export const askedQuestions: TextRule = (call) => {
    const { questions } = inputOf(call);
    if (!Array.isArray(questions)) return undefined;
    if (questions.length === 1) return textOf(firstOf(questions).question);
    return t('tools.askUserQuestion.multipleQuestions', { count: questions.length });
};

export function requestedQuestion(call: TitleContext): Record<string, unknown> {
    // The question may lie one level deeper, under a member that is itself called input. Of a list
    // only the first question is returned; without a list the record itself is taken as the
    // question.
    const record = fieldsOf(inputOf(call).input ?? call.tool.input);
    return Array.isArray(record.questions) ? firstOf(record.questions) : record;
}

export const hasNoToolCallYet: MinimalRule = ({ messages }) => !messages.some(({ kind }) => kind === 'tool-call');

export const hasNoTodos: MinimalRule = (call) =>
    [inputOf(call).todos, inputOf(call).plan].every((items) => listOf(items).length === 0) &&
    listOf(fieldsOf(call.tool.result).newTodos).length === 0;

export const hasNoCommand: MinimalRule = (call) => {
    const { toolCall, command } = inputOf(call);
    return !(trimmedText(fieldsOf(toolCall).title) || stringifyToolCommand(command));
};
