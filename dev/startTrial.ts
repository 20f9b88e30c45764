import { workday } from './computer/scenes/session/workday';
import { type Local, type LocalOptions, startLocal } from './startLocal';

/**
 * The relay and computer of `npm start`. A browser may still be signed in from an earlier start. This relay has
 * forgotten that account, but accepts its token and creates the account anew.
 */
export function startTrial(options: Pick<LocalOptions, 'port' | 'log' | 'seed' | 'tempo'> = {}): Promise<Local> {
    return startLocal({
        ...options,
        control: true,
        tokenSecret: 'trial',
        onJoined: (computer) => workday.run(computer, []),
    });
}
