import type { ToolCall } from '@/sync/transcript/messageTypes';
import { isStop } from '@/sync/transcript/refusals';
import { parseToolUseError } from './toolResults';

/** Somebody said no to the call or stopped it, or its harness would not run it. That is no fault. */
export function wasRefused({ state, result, permission }: ToolCall): boolean {
    if (permission?.status === 'denied' || permission?.status === 'canceled') return true;
    return state === 'error' && (isStop(result) || parseToolUseError(result).isToolUseError);
}
