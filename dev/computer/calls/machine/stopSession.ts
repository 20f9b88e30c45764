import { z } from 'zod';
import { machineCall } from '../call';

export const stopSession = machineCall(
    'stop-session',
    z.object({ sessionId: z.string() }),
    async ({ computer }, { sessionId }) => {
        const session = computer.sessions.get(sessionId);
        if (!session?.running) return { message: 'Session was not running' };
        await session.end('app');
        return { message: 'Session stopped' };
    },
);
