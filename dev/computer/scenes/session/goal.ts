/*
 * Puts a goal into the state of the current session. The goal is built from the session's metadata
 * beforehand, because the function that changes the state does not wait for anything.
 */
import { activeGoal } from '../../records/goal';
import type { Scene } from '../scene';

export const goal: Scene = {
    name: 'goal',
    usage: '["All tests green"]',
    help: 'The goal bar; edit and clear it from the phone',
    run: async (computer, [text = 'All tests green']) => {
        const session = await computer.session();
        const status = activeGoal(await session.record.metadata(), text);
        await session.record.updateState((state) => {
            state.agentGoalStatus = status;
        });
        return `Session ${session.id} has a goal`;
    },
};
