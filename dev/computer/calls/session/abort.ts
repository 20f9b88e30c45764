import { z } from 'zod';
import { sessionCall } from '../call';

/** Kez gets no reason. */
export const abort = sessionCall('abort', z.object({ reason: z.string().optional() }), ({ computer, session }) => {
    computer.afterAnswer(async () => session.abort());
    return {};
});
