/*
 * Sets how the next resumes go, then ends the current session so that there is one to resume.
 * Without a word the choice is "same".
 */
import { choice, type Scene } from '../scene';

export const resume: Scene = {
    name: 'resume',
    usage: 'same|new|error',
    help: 'How the next resumes go; the current session is stopped, ready to be resumed',
    run: async (computer, [given]) => {
        computer.launches.resume = choice(given, ['same', 'new', 'error']);
        const session = await computer.session();
        await session.end('computer');
        return `Session ${session.id} has ended`;
    },
};
