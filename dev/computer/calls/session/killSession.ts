import { z } from 'zod';
import { sessionCall } from '../call';

export const killSession = sessionCall('killSession', z.object({}), async ({ session }) => {
    await session.end('app');
    return { success: true };
});
