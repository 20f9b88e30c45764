import type { ToolCall } from '@/sync/transcript/messageTypes';
import { isStop } from '@/sync/transcript/refusals';
import { parseToolUseError } from './toolResults';

/** Whether somebody refused or stopped the call, or its harness would not run it. None of these counts as an error. */
export function wasRefused({ state, result, permission }: ToolCall): boolean {
    if (permission?.status === 'denied' || permission?.status === 'canceled') return true;
    return state === 'error' && (isStop(result) || parseToolUseError(result).isToolUseError);
}
