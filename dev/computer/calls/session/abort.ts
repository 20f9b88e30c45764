import { z } from 'zod';
import { sessionCall } from '../call';

/** The app sends no `reason` to Kez. */
export const abort = sessionCall('abort', z.object({ reason: z.string().optional() }), ({ computer, session }) => {
    computer.afterAnswer(async () => session.abort());
    return {};
});
