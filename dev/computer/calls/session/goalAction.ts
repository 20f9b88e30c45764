/*
 * Sets or clears the agent's goal in the session's state, after the call has been answered.
 */
import { z } from 'zod';
import { activeGoal, inactiveGoal } from '../../records/goal';
import { sessionCall } from '../call';

const params = z.discriminatedUnion('action', [
    z.object({ action: z.literal('clear') }),
    z.object({ action: z.literal('edit'), objective: z.string().trim().min(1) }),
]);

export const goalAction = sessionCall('goal-action', params, ({ computer, session }, change) => {
    computer.afterAnswer(async () => {
        // Read beforehand, because the callback of `updateState` is synchronous and cannot wait
        // for it.
        const metadata = await session.record.metadata();
        await session.record.updateState((state) => {
            state.agentGoalStatus =
                change.action === 'edit' ? activeGoal(metadata, change.objective) : inactiveGoal(metadata);
        });
    });
    return {};
});
