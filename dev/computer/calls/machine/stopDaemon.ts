import { z } from 'zod';
import { machineCall } from '../call';

/** Only the daemon stops. The sessions continue, because each has a process of its own. */
export const stopDaemon = machineCall('stop-daemon', z.object({}), ({ machine }) => {
    // The answer has to leave first.
    setTimeout(() => machine.goOffline(), 50);
    return { message: 'The daemon is shutting down' };
});
