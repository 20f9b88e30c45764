import { z } from 'zod';
import { machineCall } from '../call';

/** The sessions go on: each has a process of its own. */
export const stopDaemon = machineCall('stop-daemon', z.object({}), ({ machine }) => {
    // After the answer is out.
    setTimeout(() => machine.goOffline(), 50);
    return { message: 'The daemon is shutting down' };
});
