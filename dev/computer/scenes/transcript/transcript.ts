/*
 * Fills a new session from a file with one JSON object on each line. A line may carry a record, a
 * piece of the agent state, or both; the records are appended first, and the state is merged after
 * them.
 */
import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { AgentState } from '@/wire/agentState';
import type { TranscriptRecord } from '../../agent/dialect';
import type { Scene } from '../scene';

/**
 * Relative, so the process has to run in the folder that contains dev.
 */
const FOLDER = join('dev', 'transcripts');

export const transcript: Scene = {
    name: 'transcript',
    usage: 'everyDialect|asWritten',
    help: 'A session filled from a file of dev/transcripts: a record of every kind, or a session as agents really write it',
    run: async (computer, [name = 'everyDialect']) => {
        // Any folders in the given name are dropped. Without trim, a line break at the end would
        // leave an empty last line, on which JSON.parse throws.
        const lines = readFileSync(join(FOLDER, `${basename(name)}.jsonl`), 'utf8')
            .trim()
            .split('\n');
        const parsed = lines.map((line) => JSON.parse(line) as { content?: TranscriptRecord; agentState?: AgentState });
        // A line without content adds no record, as flatMap drops the empty list.
        const records = parsed.flatMap(({ content }) => content ?? []);
        const session = await computer.startSession({ title: name });
        await session.record.append(records, { silent: true });
        await session.record.updateState((state) => {
            // Merges in the order of the file and only at the top level: a later line replaces a
            // whole key of an earlier one. Lines without agentState change nothing.
            for (const { agentState } of parsed) Object.assign(state, agentState);
        });
        return `Session ${session.id} has ${records.length} records`;
    },
};
