/*
 * Has a long transcript written in memory first, then stores it in a new session with a time for
 * each record, and at last enters the permitted calls into the state as approved.
 */
import { count, type Scene } from '../scene';
import { type History, HistoryWriter } from './historyWriter';

export const history: Scene = {
    name: 'history',
    usage: '1000|5000',
    help: 'A long transcript in mixed dialects, with calls, sub-agents and old events across the page borders',
    run: async (computer, [given]) => {
        const length = count(given, 1000);
        const written: History = new HistoryWriter(computer.pace, length).write();
        const session = await computer.startSession({
            title: `${length} messages`,
        });
        // The time follows from the index alone, in steps of 20 seconds: with 1000 messages, the
        // first lies 20,000 seconds before the writer was made.
        const createdAt = (index: number) => HistoryWriter.timeOf(written, index);
        await session.record.append(written.records, { silent: true, createdAt });
        await session.record.updateState((state) => {
            // Replaces the whole map. The id of the call is both the key and toolUseId, which ties
            // each approval to its call in the transcript.
            state.completedRequests = Object.fromEntries(
                written.allowed.map(({ call: { id, name, input }, at }) => [
                    id,
                    { tool: name, arguments: input, createdAt: at, completedAt: at, status: 'approved', toolUseId: id },
                ]),
            );
        });
        return `Session ${session.id} has ${written.records.length} messages`;
    },
};
