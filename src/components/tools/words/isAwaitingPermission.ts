/*
 * True only while a request is pending; without a permission, false.
 */
import type { ToolCall } from '@/sync/transcript/messageTypes';

export const isAwaitingPermission = (tool: Pick<ToolCall, 'permission'>): boolean =>
    tool.permission?.status === 'pending';
