import { expect, it } from 'vitest';
import { compareByAge } from '@/sync/transcript/messageSortKey';
import type { Message, NormalizedMessage } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { createReducer, reducer, registerUserMessageServerIds } from '@/sync/transcript/reducer/reducer';
import type { AgentState } from '@/wire/agentState';
import { Pace } from '../computer/pace';
import { type RandomSession, randomSession, type StoredRecord, withGaps, withRepetitions } from './randomSession';

/** A phone that shows one session. */
class Reader {
    private readonly state = createReducer();
    private readonly shown = new Map<string, Message>();
    private figures: unknown;
    private hasMoreOlder = false;

    constructor(
        private readonly session: RandomSession,
        private agentState: AgentState | null = session.agentState,
    ) {}

    learnState(agentState: AgentState): void {
        this.agentState = agentState;
        this.fold([]);
    }

    /** After each page, the phone learns whether there are older records. */
    learnOfOlder(hasMoreOlder: boolean): void {
        this.hasMoreOlder = hasMoreOlder;
        this.fold([]);
    }

    receive(records: readonly StoredRecord[]): void {
        this.fold(
            records.flatMap(
                // Several readers get the same records, so each reads a copy of its own.
                ({ id, localId, createdAt, content, seq }) =>
                    normalizeRawMessage(id, localId, createdAt, structuredClone(content), seq) ?? [],
            ),
        );
    }

    /** Shows a message before the relay has it. */
    send({ localId, createdAt, content }: StoredRecord): void {
        this.fold([normalizeRawMessage(localId!, localId, createdAt, structuredClone(content))!]);
    }

    learnId({ id, localId }: StoredRecord): void {
        this.show(registerUserMessageServerIds(this.state, [{ localId: localId!, serverId: id }]));
    }

    /** The messages that a person reads, oldest first, with todos and usage. */
    read(): unknown {
        const messages = [...this.shown.values()].sort((left, right) => compareByAge(right, left));
        return JSON.parse(JSON.stringify({ messages: messages.map(withoutIds), figures: this.figures }));
    }

    /** The calls in order, without their outcomes: those depend on what the phone knew when it read the records. */
    readCalls(): unknown {
        const messages = [...this.shown.values()].sort((left, right) => compareByAge(right, left));
        return messages.flatMap((message) =>
            message.kind === 'tool-call' ? `${message.createdAt} ${message.tool.createdAt} ${message.tool.callId}` : [],
        );
    }

    private fold(records: NormalizedMessage[]): void {
        const { receipts } = this.session;
        const { agentState, hasMoreOlder } = this;
        const { messages, removedMessageIds, todos, usage } = reducer(this.state, records, agentState, {
            holdUserMessagesUntilAccepted: receipts,
            hasMoreOlder,
        });
        for (const id of removedMessageIds ?? []) this.shown.delete(id);
        this.show(messages);
        this.figures = { todos, usage };
    }

    private show(messages: readonly Message[]): void {
        for (const message of messages) this.shown.set(message.id, message);
    }
}

function withoutIds({ id: _id, order: _order, ...message }: Message): unknown {
    return message.kind === 'tool-call' ? { ...message, children: message.children.map(withoutIds) } : message;
}

/** Opens the session while it is under way: the newest page first, then older pages and new records as they come. */
function readInPages(reader: Reader, records: readonly StoredRecord[], pace: Pace): void {
    const upTo = (limit: number) => Math.floor(pace.random() * (limit + 1));
    let newest = upTo(records.length);
    let oldest = newest;
    reader.learnOfOlder(oldest > 0);
    while (oldest > 0 || newest < records.length) {
        if (oldest > 0 && pace.random() < 0.5) {
            const from = Math.max(0, oldest - 1 - upTo(15));
            reader.receive(records.slice(from, oldest));
            oldest = from;
            reader.learnOfOlder(oldest > 0);
        } else if (newest < records.length) {
            const next = records[newest]!;
            const own = next.localId !== null && pace.random() < 0.5;
            if (own) reader.send(next);
            if (own && pace.random() < 0.5) reader.learnId(next);
            const to = Math.min(records.length, newest + 1 + upTo(3));
            // Some records come twice, because a page may contain what was pushed before.
            reader.receive(records.slice(Math.max(oldest, newest - upTo(2)), to));
            newest = to;
        }
    }
}

function checkSeed(seed: number): void {
    const pace = new Pace({ seed });
    const session = randomSession(pace);
    checkSession(session, pace, `seed ${seed}`);
    checkRequests(session, `seed ${seed}`);
    checkSession(withGaps(session, pace), pace, `seed ${seed} with gaps`);
    if (session.harness === 'claude')
        checkSession(withRepetitions(session, pace), pace, `seed ${seed} with repetitions`);
}

function checkSession(session: RandomSession, pace: Pace, name: string): void {
    const whole = new Reader(session);
    whole.receive(session.records);
    const expected = whole.read();

    const live = new Reader(session);
    for (const record of session.records) live.receive([record]);
    expect(live.read(), `${name}, live`).toEqual(expected);

    const late = new Reader(session, null);
    late.receive(session.records);
    late.learnState(session.agentState);
    expect(late.readCalls(), `${name}, with the agent state last`).toEqual(whole.readCalls());

    const paged = new Reader(session);
    readInPages(paged, session.records, pace);
    expect(paged.read(), `${name}, in pages`).toEqual(expected);
}

/**
 * A phone that follows the session from its beginning sees each request first open and then decided. In the end it must
 * show the same as a phone that reads everything at once. This holds only for sessions without gaps: if the record of
 * an allowed call is missing, the first phone shows that call as running.
 */
function checkRequests(session: RandomSession, name: string): void {
    const { records, agentState, ahead } = session;
    const { requests, completedRequests } = agentState;
    const all = [
        ...Object.entries(completedRequests ?? {}).map(([id, request]) => ({ id, request, isDecided: true })),
        ...Object.entries(requests ?? {}).map(([id, request]) => ({ id, request, isDecided: false })),
    ];
    const open: NonNullable<typeof requests> = {};
    const decided: NonNullable<typeof completedRequests> = {};
    const live = new Reader(session, {});
    const learn = () => live.learnState({ requests: { ...open }, completedRequests: { ...decided } });
    const learnUntil = (time: number) => {
        for (let next = all[0]; next && next.request.createdAt! - ahead <= time; next = all[0]) {
            const { id, request, isDecided } = next;
            const { tool, arguments: input, createdAt, toolUseId } = request;
            all.shift();
            open[id] = { tool, arguments: input, createdAt, toolUseId };
            learn();
            if (!isDecided) continue;
            delete open[id];
            decided[id] = request;
            learn();
        }
    };
    for (const record of records) {
        learnUntil(record.createdAt);
        live.receive([record]);
    }
    learnUntil(Number.POSITIVE_INFINITY);

    const whole = new Reader(session);
    whole.receive(records);
    expect(live.read(), `${name}, with each request when it is made`).toEqual(whole.read());
}

/** Seeds of sessions that once showed differently, depending on how their records arrived. */
const KEPT_SEEDS = [31, 3571];

it('folds the same records into the same transcript, however they arrive', () => {
    for (const seed of KEPT_SEEDS) checkSeed(seed);
    const first = Number(process.env.FIRST_SEED ?? 1);
    const seeds = Number(process.env.SEEDS ?? 300);
    for (let seed = first; seed < first + seeds; seed++) checkSeed(seed);
}, 600_000);
