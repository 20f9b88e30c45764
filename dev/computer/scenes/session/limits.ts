/*
 * Writes two usage windows into the state of the current session. The given percentage counts only
 * for the five-hour window; the other stays at 42 without a reset.
 */
import { count, type Scene } from '../scene';

const HOUR_MS = 60 * 60 * 1000;

export const limits: Scene = {
    name: 'limits',
    usage: '[percent]',
    help: "Usage windows of the agent's account; at 100 the agent also says that the limit is reached",
    run: async (computer, [given]) => {
        const session = await computer.session();
        const utilization = count(given, 91);
        // Taken once, so that the window and the event name the same moment, two hours from now.
        const resetsAt = Date.now() + 2 * HOUR_MS;
        await session.record.updateState((state) => {
            // 99 is still allowed, while 100 is rejected and also sends the event.
            state.usageLimits = {
                capturedAt: Date.now(),
                windows: [
                    { id: 'five_hour', status: utilization < 100 ? 'allowed' : 'rejected', utilization, resetsAt },
                    { id: 'seven_day', utilization: 42, resetsAt: null },
                ],
            };
        });
        // Unlike all other times, `endsAt` is in seconds.
        if (utilization >= 100) await session.tell({ type: 'limit-reached', endsAt: Math.floor(resetsAt / 1000) });
        return `Session ${session.id} has used ${utilization} %`;
    },
};
