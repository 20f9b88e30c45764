import { z } from 'zod';
import { machineCall } from '../call';

export const stopSession = machineCall(
    'stop-session',
    z.object({ sessionId: z.string() }),
    async ({ computer }, { sessionId }) => {
        const hasStopped = await computer.stopSession(sessionId);
        return { message: hasStopped ? 'Session stopped' : 'Session was not running' };
    },
);
