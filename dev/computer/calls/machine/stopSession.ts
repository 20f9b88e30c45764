/*
 * Answers first and stops the session afterwards. The answer is the same for any id.
 */
import { z } from 'zod';
import { machineCall } from '../call';

export const stopSession = machineCall(
    'stop-session',
    z.object({ sessionId: z.string() }),
    ({ computer }, { sessionId }) => {
        computer.afterAnswer(() => computer.stopSession(sessionId));
        return { message: 'Session stopped' };
    },
);
