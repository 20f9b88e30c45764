/*
 * Times how the transcript reducer and the record normalizer cope with long histories. Generated
 * messages go through one reducer state that is kept between calls, so the cost of a new message
 * can be compared early and late in a transcript. The normalizer is timed separately, on records
 * read from a file.
 */
import { readFileSync } from 'node:fs';
import type { NormalizedBlock, NormalizedMessage } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { createReducer, reducer } from '@/sync/transcript/reducer/reducer';
import type { AgentState } from '@/wire/agentState';
import { type Measurement, medianMilliseconds } from './measure';

/** Records that are in turn a tool call, its result, and a text. */
function record(seq: number): NormalizedMessage {
    const origin = { uuid: `u${seq}`, parentUUID: null };
    const blocks: NormalizedBlock[] = [
        { type: 'text', text: 'Running the tests.', ...origin },
        { type: 'tool-call', id: `c${seq}`, name: 'Bash', input: {}, description: null, ...origin },
        { type: 'tool-result', tool_use_id: `c${seq - 1}`, content: 'ok', is_error: false, ...origin },
    ];
    // The remainder picks the kind: record 4 is the call c4, record 5 is the result that names c4,
    // and record 6 is a text.
    const content = [blocks[seq % 3]!];
    return { id: `m${seq}`, localId: null, createdAt: seq, seq, isSidechain: false, role: 'agent', content };
}

const records = (from: number, count: number) => Array.from({ length: count }, (_, index) => record(from + index));

/** How many milliseconds each of 1,000 messages takes after 10,000 earlier ones. */
function followLive(agentState: AgentState): number[] {
    const state = createReducer();
    // The history goes in untimed, and the same state then takes the new messages one at a time.
    reducer(state, records(1, 10_000), agentState);
    return records(10_001, 1000).map((message) => {
        const start = performance.now();
        reducer(state, [message], agentState);
        return performance.now() - start;
    });
}

const mean = (times: number[]) => times.reduce((sum, time) => sum + time, 0) / times.length;

/**
 * None of these ids belongs to a tool call made by `record`, whose ids begin with c.
 */
const answered: AgentState = {
    completedRequests: Object.fromEntries(
        Array.from({ length: 2000 }, (_, index) => [
            `old${index}`,
            { tool: 'Bash', createdAt: 1, completedAt: 2, status: 'approved' as const },
        ]),
    ),
};

export const measurements: Measurement[] = [
    {
        name: 'one message into a transcript of 10,000',
        limit: 1,
        unit: 'ms',
        measure: () => mean(followLive({})),
    },
    {
        name: 'the last 500 of 1,000 more against the first 500',
        limit: 1.5,
        unit: 'times',
        measure: () => {
            // This run is thrown away. Slow first calls, before the engine has optimized the code,
            // would raise the mean of the first half and so hide real growth.
            followLive({});
            // The lowest of several results, because only real growth shows in all of them.
            const runs = Array.from({ length: 7 }, () => {
                const times = followLive({});
                // Means of 0.02 ms for the first half and 0.03 ms for the second give 1.5, which
                // is the limit.
                return mean(times.slice(500)) / mean(times.slice(0, 500));
            });
            return Math.min(...runs);
        },
    },
    {
        name: '100 records of all agents read',
        limit: 10,
        unit: 'ms',
        measure: () => {
            const lines = readFileSync('dev/transcripts/everyDialect.jsonl', 'utf8').split('\n');
            // This also drops the empty string after a final line break, which JSON.parse would
            // refuse.
            const stored = lines.filter((line) => line.includes('"seq"'));
            return medianMilliseconds(() => {
                for (let index = 0; index < 100; index++) {
                    // The remainder starts over at the first record when the file holds fewer than
                    // 100. Parsing the JSON is part of the measured time.
                    const { id, localId, createdAt, content } = JSON.parse(stored[index % stored.length]!);
                    normalizeRawMessage(id, localId, createdAt, content);
                }
            });
        },
    },
    {
        name: '2,000 answered requests and 100 messages one by one',
        limit: 50,
        unit: 'ms',
        measure: () =>
            medianMilliseconds(() => {
                // Each round needs a fresh state, or it would meet the ids m1 to m100 again.
                const state = createReducer();
                for (const message of records(1, 100)) reducer(state, [message], answered);
            }),
    },
];
