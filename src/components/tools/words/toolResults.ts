import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { fieldsOf } from '@/utils/values/fields';
import { textOf } from './inputValues';
import { readableJson } from './readableJson';

/** A text as it is, any other value as JSON for people. */
export function toolResultText(value: unknown): string | undefined {
    if (value === undefined || value === null) return undefined;
    return typeof value === 'string' ? value : readableJson(value);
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
    return errorMessage || getRefusalWords(result) || textOf(fieldsOf(result).error) || toolResultText(result);
}

/**
 * A call that starts a sub-agent in the background ends as soon as the sub-agent has begun. Its result says no more
 * than that.
 */
export const isLaunchReceipt = (result: unknown): boolean => fieldsOf(result).status === 'async_launched';

export interface TerminalResult {
    stdout?: string;
    stderr?: string;
    error?: string;
}

export function getTerminalToolResult({ result, state }: Pick<ToolCall, 'result' | 'state'>): TerminalResult {
    const fields = fieldsOf(result);
    const stdout = textOf(fields.stdout) ?? textOf(fields.output);
    const stderr = textOf(fields.stderr);
    const hasStreams = stdout !== undefined || stderr !== undefined;
    return {
        stdout: !hasStreams && state === 'completed' ? toolResultText(result) : stdout,
        stderr,
        // If there are streams, they are already shown, and the whole result would repeat them.
        error: state === 'error' ? toolErrorText(fields.error ?? (hasStreams ? undefined : result)) : undefined,
    };
}
