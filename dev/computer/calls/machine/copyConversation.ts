/*
 * Copies an agent's conversation, whole or up to a cut, for two agents that name their ids
 * differently. All four calls end in `copy`, which differs only in the answer's key and the
 * optional cut. `directory` is required but plays no part in the copying.
 */
import { z } from 'zod';
import { type MachineContext, machineCall } from '../call';

const claude = z.object({ directory: z.string(), claudeSessionId: z.string() });
const codex = z.object({ directory: z.string(), codexThreadId: z.string() });

async function copy<Key extends string>({ computer }: MachineContext, key: Key, id: string, cutAfter?: string) {
    try {
        // The computed key gives each agent its own field: a Claude copy answers `{ type:
        // 'success', newClaudeSessionId }`, a Codex copy `newCodexThreadId`.
        return { type: 'success', [key]: await computer.conversations.copy(id, cutAfter) };
    } catch (error) {
        // A failure becomes a normal, sealed answer, so the caller has to look at `type`.
        return { type: 'error', errorMessage: (error as Error).message };
    }
}

/** Claude Code and Codex each have two calls: one copies a whole conversation, the other only up to a certain turn. */
export const copyConversation = [
    machineCall('claude-fork-session', claude, (context, { claudeSessionId }) =>
        copy(context, 'newClaudeSessionId', claudeSessionId),
    ),
    machineCall(
        'claude-duplicate-session',
        claude.extend({ cutAfterUuid: z.string() }),
        (context, { claudeSessionId, cutAfterUuid }) =>
            copy(context, 'newClaudeSessionId', claudeSessionId, cutAfterUuid),
    ),
    machineCall('codex-fork-thread', codex, (context, { codexThreadId }) =>
        copy(context, 'newCodexThreadId', codexThreadId),
    ),
    machineCall(
        'codex-duplicate-thread',
        codex.extend({ cutAfterItemId: z.string() }),
        (context, { codexThreadId, cutAfterItemId }) =>
            copy(context, 'newCodexThreadId', codexThreadId, cutAfterItemId),
    ),
];
