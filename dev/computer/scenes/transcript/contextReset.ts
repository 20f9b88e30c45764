/*
 * Sends one message event to the session. Only the exact word "compact" selects the text about
 * compaction; any other word, or none, gives the reset.
 */
import type { Scene } from '../scene';

export const contextReset: Scene = {
    name: 'context-reset',
    usage: '[compact]',
    help: 'The agent forgets, or sums up, what was said: usage and todos begin anew',
    run: async (computer, [given]) => {
        const session = await computer.session();
        const message = given === 'compact' ? 'Compaction completed' : 'Context was reset';
        await session.tell({ type: 'message', message });
        return `${message} in session ${session.id}`;
    },
};
