/*
 * Copies the conversation of the current session and starts a new session on the copy, with the
 * same harness and folder. The copy comes first because the start needs its id.
 */
import type { Scene } from '../scene';

export const fork: Scene = {
    name: 'fork',
    help: 'Forks the current session as a phone would: a new session with the same context',
    run: async (computer) => {
        const parent = await computer.session();
        const { claudeSessionId, codexThreadId } = await parent.record.metadata();
        const source = claudeSessionId ?? codexThreadId;
        // Thrown before anything is copied or started, so a refusal leaves nothing behind.
        if (!source) throw new Error('Only Claude Code and Codex sessions can be forked');
        const conversationId = await computer.conversations.copy(source);
        const session = await computer.startSession({
            harness: parent.harness,
            path: parent.path,
            conversationId,
            metadata: { parentSessionId: parent.id },
        });
        return `Session ${session.id} goes on where ${parent.id} is`;
    },
};
