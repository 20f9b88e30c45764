import { workday } from './computer/scenes/session/workday';
import { type Local, type LocalOptions, startLocal } from './startLocal';

/**
 * What `npm start` plays on. The browser keeps the account of an earlier start: this relay has forgotten it, but takes
 * its token and opens the account anew.
 */
export function startTrial(options: Pick<LocalOptions, 'port' | 'log' | 'seed' | 'tempo'> = {}): Promise<Local> {
    return startLocal({
        ...options,
        control: true,
        tokenSecret: 'trial',
        onJoined: (computer) => workday.run(computer, []),
    });
}
