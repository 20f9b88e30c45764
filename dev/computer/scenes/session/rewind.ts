/*
 * Starts a session and fills it with finished turns, each made of a wish and a short answer. All
 * records are appended in one go, with times in the past.
 */
import { count, type Scene } from '../scene';

export const rewind: Scene = {
    name: 'rewind',
    usage: '0|200',
    help: 'A session with so many turns to go back to, one of them longer than a row shows',
    run: async (computer, [given]) => {
        const turns = count(given, 200);
        const session = await computer.startSession({
            title: `${turns} rewind points`,
        });
        const records = Array.from({ length: turns }, (_, turn) => {
            // The second turn gets the long text, 13 characters times 20 or 260 in all, so it
            // takes at least two turns to see it.
            const text = turn === 1 ? 'A long wish. '.repeat(20) : `Wish number ${turn + 1}`;
            // One id ties the start, the answer and the end of a turn together.
            const id = computer.pace.id();
            return [
                { role: 'user' as const, content: { type: 'text', text }, meta: {} },
                ...session.dialect.turnStart(id),
                ...session.dialect.text(id, `Answer number ${turn + 1}`),
                ...session.dialect.turnEnd(id, 'completed'),
            ];
        }).flat();
        // Records lie a minute apart and end a minute before now: of ten, the first is ten minutes
        // old and the last one minute.
        const beganAt = Date.now() - records.length * 60_000;
        await session.record.append(records, { silent: true, createdAt: (index) => beganAt + index * 60_000 });
        return `Session ${session.id} has ${turns} turns`;
    },
};
