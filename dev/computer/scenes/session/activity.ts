/*
 * Starts a Kez session whose activity exists only as counts in its metadata; no turn is played.
 * Where there is a total, it is the sum of its parts, as in 3 + 1 + 2 = 6 tasks.
 */
import type { Scene } from '../scene';

export const activity: Scene = {
    name: 'activity',
    help: 'A Kez session with running sub-agents, processes and tasks',
    run: async (computer) => {
        const session = await computer.startSession({
            harness: 'kez',
            title: 'Much at once',
            metadata: {
                activity: {
                    subagents: { running: 2, queued: 1, total: 3 },
                    workflows: { running: 1, total: 1 },
                    processes: { running: 1 },
                    tasks: { pending: 3, inProgress: 1, completed: 2, total: 6 },
                },
            },
        });
        return `Session ${session.id}`;
    },
};
