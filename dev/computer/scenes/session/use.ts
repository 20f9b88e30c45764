/*
 * Starts a session when the word is the name of a harness, lists the known sessions when there is
 * no word, and otherwise chooses the session whose id begins with the word.
 */
import { HARNESSES, isHarness } from '@/constants/harnesses';
import type { Scene } from '../scene';

export const use: Scene = {
    name: 'use',
    usage: `<session id>|${HARNESSES.join('|')}`,
    help: 'Chooses the session that the other commands mean, or begins one; without a word it lists them',
    run: async (computer, [given]) => {
        if (isHarness(given)) return `Session ${(await computer.startSession({ harness: given })).id}`;
        const sessions = [...computer.sessions.values()];
        if (given === undefined) {
            return sessions.map(({ id, harness, path }) => `${id}  ${harness}  ${path}`).join('\n') || 'No session yet';
        }
        // A prefix that fits more than one id is refused, not settled by order: with ids `ab1` and
        // `ab2`, `ab` throws and `ab1` chooses.
        const [found, ...others] = sessions.filter(({ id }) => id.startsWith(given));
        if (!found || others.length > 0) throw new Error(found ? 'More than one begins so' : `No session ${given}`);
        computer.choose(found);
        return `Session ${found.id}`;
    },
};
