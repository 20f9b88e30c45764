/*
 * Appends one message in the role of the user, but with an author who is not the owner. Without an
 * argument, a question about the logout is sent.
 */
import { EnvelopeDialect } from '../../agent/dialect';
import type { Scene } from '../scene';

export const participant: Scene = {
    name: 'participant',
    usage: '[text]',
    help: 'Somebody else writes in the current session: at the left, under their name',
    run: async (computer, [text = 'Could you check the logout too?']) => {
        const session = await computer.session();
        const author = { id: 'grace', name: 'Grace Okafor', owner: false };
        const dialect = new EnvelopeDialect({ pace: computer.pace });
        await session.record.append([dialect.envelope({ t: 'text', text }, { role: 'user', author })]);
        return `${author.name} has written in session ${session.id}`;
    },
};
