/*
 * Confirms first, then ends the session with `'app'` as the cause.
 */
import { z } from 'zod';
import { sessionCall } from '../call';

export const killSession = sessionCall('killSession', z.object({}), ({ computer, session }) => {
    computer.afterAnswer(() => session.end('app'));
    return { success: true };
});
