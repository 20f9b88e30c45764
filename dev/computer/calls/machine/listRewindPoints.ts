/*
 * Lists the points to which a conversation can be rewound, through one helper for both agents. A
 * failure is answered as `type: 'error'` and not thrown.
 */
import { z } from 'zod';
import { type MachineContext, machineCall } from '../call';

async function list({ computer }: MachineContext, conversationId: string, idKey: 'uuid' | 'itemId') {
    try {
        const points = await computer.conversations.rewindPoints(conversationId);
        // Renames `id` and keeps the other fields: `{ id: 'a' }` becomes `{ uuid: 'a' }` for
        // Claude and `{ itemId: 'a' }` for Codex.
        return { type: 'success', points: points.map(({ id, ...point }) => ({ [idKey]: id, ...point })) };
    } catch (error) {
        return { type: 'error', errorMessage: (error as Error).message };
    }
}

export const listRewindPoints = [
    machineCall(
        'claude-list-rewind-points',
        z.object({ directory: z.string(), claudeSessionId: z.string() }),
        (context, { claudeSessionId }) => list(context, claudeSessionId, 'uuid'),
    ),
    machineCall(
        'codex-list-rewind-points',
        z.object({ directory: z.string(), codexThreadId: z.string() }),
        (context, { codexThreadId }) => list(context, codexThreadId, 'itemId'),
    ),
];
