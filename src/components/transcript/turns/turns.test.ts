/*
 * Checks the path from raw messages to what the transcript shows: splitting into turns, folding
 * the work before an answer, collecting the text to copy and writing out a duration. `transcript`
 * takes messages oldest first and hands them on newest first, the order that the tested functions
 * expect. Arrays passed without it are therefore written newest first.
 */
import { describe, expect, it } from 'vitest';
import { compareByAge } from '@/sync/transcript/messageSortKey';
import type { Message } from '@/sync/transcript/messageTypes';
import { normalizeRawMessage } from '@/sync/transcript/normalizeRawMessage';
import { createReducer, reducer } from '@/sync/transcript/reducer/reducer';
import { asking, call, event, said, transcript, user } from '../testing/sampleMessages';
import { assignTurns } from './assignTurns';
import { formatWorkDuration } from './formatWorkDuration';
import { groupMessagesForDisplay } from './groupMessages';
import { buildAgentTurnCopyTextByMessageId, withoutRunningTurn } from './turnCopyText';

/**
 * Calls of this tool are left out of the display unless they wait for a permission.
 */
const HIDDEN = { name: 'CodexReasoning' };

/** The ids of what is displayed, with each group in brackets. */
const read = (...given: Parameters<typeof groupMessagesForDisplay>) =>
    groupMessagesForDisplay(...given)
        .map((item) => (item.type === 'message' ? item.id : `[${item.messages.map(({ id }) => id).join(' ')}]`))
        .join(' ');

it('numbers turns toward the past, split by confirmed user messages and by the ids that agents give', () => {
    // Neither 'refused' nor 'held' starts a turn, since only confirmed user messages do. 'refused'
    // and the call without an id join the newer turn 'c', and the change from 'c' to 'b' is what
    // ends it toward the past.
    const messages = transcript(
        said('before all', { turn: 'a' }),
        user('u1'),
        said('first', { turn: 'b' }),
        user('refused', { sendError: 'Queue is full' }),
        call('without an id'),
        said('unasked', { turn: 'c' }),
        user('u2'),
        said('second', { turn: 'd' }),
        user('held', { pending: true }),
    );
    expect(assignTurns(messages).reverse()).toEqual([3, 2, 2, 1, 1, 1, 0, 0, 0]);
});

describe('folding', () => {
    // Each row holds a title, the messages oldest first and the expected display. In the row with
    // the question, the group takes the place of c1, its oldest member, and c2 moves up into it
    // past the question and the held message. In the last row, 'late' must be in a turn of its
    // own: if it shared one with a2, it would count as the answer and a2 would fold away.
    it.each<[string, Message[], string]>([
        ['all before the answer', [user('u'), call('c'), said('t'), event('e'), said('a')], 'u [c t e] a'],
        ['nothing without an answer', [user('u'), call('c1'), call('c2'), said('x', { isThinking: true })], 'u c1 c2'],
        ['nothing where the answer follows at once', [user('u'), call('h', HIDDEN), said('a')], 'u a'],
        [
            'not what follows the answer',
            [user('u'), call('c1'), said('a'), call('c2'), said('_', { text: ' \n' })],
            'u [c1] a c2',
        ],
        [
            'no question, picture or message of the user',
            [
                call('picture', { name: 'file' }),
                call('c1'),
                call('question', { name: 'AskUserQuestion' }),
                user('held', { pending: true }),
                call('c2'),
                said('a'),
            ],
            'picture [c1 c2] question held a',
        ],
        [
            'each turn by itself',
            [user('u'), said('t1', { turn: '1' }), said('a1', { turn: '1' }), said('t2', { turn: '2' }), said('a2')],
            'u [t1] a1 [t2] a2',
        ],
        [
            'no answer, also when the agent adds a word later',
            [
                user('u'),
                call('c1'),
                said('a1', { endsTurn: true }),
                said('x', { isThinking: true }),
                call('c2'),
                said('a2', { endsTurn: true }),
                said('late'),
            ],
            'u [c1] a1 [c2] a2 late',
        ],
    ])('%s', (_, messages, shown) => {
        expect(read(transcript(...messages))).toBe(shown);
    });

    const twoTurns = transcript(
        user('u1'),
        call('c1'),
        said('a1'),
        user('u2'),
        call('h', HIDDEN),
        call('c2'),
        said('a2'),
    );

    it('leaves the running turn open, and all turns when it is switched off', () => {
        // Only turn 0 stays open, so c1 still folds. The hidden call is missing from both results,
        // because invisible messages are dropped before any grouping and also without it.
        expect(read(twoTurns, true, { collapseCurrentTurn: false })).toBe('u1 [c1] a1 u2 c2 a2');
        expect(read(twoTurns, false)).toBe('u1 c1 a1 u2 c2 a2');
    });

    it('keeps the last turn folded when the agent begins to work before the relay has sent back the next message', () => {
        // The unsent u2 has to open a turn already. Otherwise the turn of u1 would still be number
        // 0, and c1 would unfold as soon as `collapseCurrentTurn` becomes false.
        const messages = transcript(user('u1'), call('c1'), said('a1'), user('u2', { isUnsent: true }));
        expect(read(messages, true, { collapseCurrentTurn: false })).toBe('u1 [c1] a1 u2');
    });

    it('shows a hidden tool while it waits for its permission', () => {
        // Grouping is off, so that only the visibility of the call decides the result.
        expect(read([call('h', { ...HIDDEN, ...asking })], false)).toBe('h');
    });

    it('tells whose group it is, how long it took and whether it waits', () => {
        const messages = transcript(
            user('u'),
            call('c1', {}, 50),
            call('c2', asking, 20),
            said('a', { createdAt: 90 }),
        );
        // The start is the smallest time of the answer and the members, here 20 out of 90, 50 and
        // 20, and not the time of the first call. The end is the time of the answer.
        expect(groupMessagesForDisplay(messages)[1]).toMatchObject({
            id: 'work-a',
            turnUserMessageId: 'u',
            hasPendingPermission: true,
            startedAt: 20,
            completedAt: 90,
        });
        // The slice cuts off the oldest message, which is 'u'. With no user message left to name,
        // the id is null and the group comes first.
        expect(groupMessagesForDisplay(messages.slice(0, -1))[0]).toMatchObject({ turnUserMessageId: null });
        // What the agent does unasked while somebody looks may not fold away under their eyes either.
        const unasked = [said('b'), call('c3'), said('a', { endsTurn: true }), user('u')];
        // Displayed are u, a, the group of c3, and b. The turn of c3 has no user message, so the
        // group takes the id of the last one before it.
        expect(groupMessagesForDisplay(unasked)[2]).toMatchObject({ id: 'work-b', turnUserMessageId: 'u' });
    });

    it('tells how long the agent worked, also where the relay got the whole conversation at once', () => {
        const minute = 60_000;
        // The ends of the calls add no messages of their own, so the group has three members: the
        // first text and the two calls.
        const written: [minutes: number, ev: object][] = [
            [0, { t: 'text', text: 'I look' }],
            [1, { t: 'tool-call-start', call: 'c1', name: 'Bash', title: '', description: '', args: {} }],
            [2, { t: 'tool-call-start', call: 'c2', name: 'Bash', title: '', description: '', args: {} }],
            [41, { t: 'tool-call-end', call: 'c1' }],
            [42, { t: 'text', text: 'Done' }],
        ];
        // All records get the same third argument, 9_000 minutes. Counted by that time, the work
        // would have taken no time at all, so the expected 0 and 42 minutes can only come from
        // `time` in the data.
        const records = written.flatMap(([minutes, ev], seq) => {
            const data = { id: `e${seq}`, time: minutes * minute, role: 'agent', turn: 't', ev };
            const record = { role: 'session', content: { type: 'session', data } };
            return normalizeRawMessage(`m${seq}`, null, 9_000 * minute, record, seq) ?? [];
        });
        // c1 is also known from a permission request. It must still carry the time at which it was
        // written, since one member without it would make the whole group fall back to
        // `createdAt`.
        const agentState = { requests: { c1: { tool: 'Bash', arguments: {}, createdAt: minute } } };
        const { messages } = reducer(createReducer(), records, agentState);
        const [group] = groupMessagesForDisplay(messages.sort(compareByAge));
        expect(group).toMatchObject({ messages: [{}, {}, {}], startedAt: 0, completedAt: 42 * minute });
    });
});

describe('copy texts', () => {
    // The thinking and the blank text after a1 do not count as spoken, so the first turn is filed
    // under a1 and not under '_'. a2 and a3 have different turn ids, so each gets its own entry
    // although one user message precedes both.
    const messages = transcript(
        user('u1'),
        said('t1', { text: '  First \n' }),
        said('x', { isThinking: true }),
        said('a1', { text: 'Second' }),
        said('_', { text: ' ' }),
        user('u2'),
        said('a2', { turn: '1' }),
        said('a3', { turn: '2' }),
    );
    const copied = (all: Message[], isTurnRunning: boolean) => {
        // The result serves twice: for its messages, and as the options that hold
        // `currentTurnComplete`.
        const finished = withoutRunningTurn(all, isTurnRunning);
        return Object.fromEntries(buildAgentTurnCopyTextByMessageId(finished.messages, finished));
    };

    it('hold all that was said in a turn, under its answer', () => {
        expect(copied(messages, false)).toEqual({ a1: 'First\n\nSecond', a2: 'a2', a3: 'a3' });
    });

    it("leave out everything since the user's last message while the agent works, or else its last turn", () => {
        expect(Object.keys(copied(messages, true))).toEqual(['a1']);
        // These are a3 and a2 alone. With no user message or final answer to cut at, the messages
        // stay whole and `currentTurnComplete` is false, which skips the newest turn, a3.
        expect(Object.keys(copied(messages.slice(0, 2), true))).toEqual(['a2']);
        // Newest first: the cut falls at 'answer', which is kept itself, while 'late' and 'c'
        // belong to the work that still goes on.
        const answered = [call('c'), said('late'), said('answer', { endsTurn: true }), user('u')];
        expect(copied(answered, true)).toEqual({ answer: 'answer' });
    });
});

// Times are cut down, not rounded, and negative ones read as zero. From an hour on the seconds are
// left out, and hours do not turn into days: 90_061_000 ms are 25 h, 1 min and 1 s.
it.each([
    [-5_000, '0s'],
    [999, '0s'],
    [59_999, '59s'],
    [60_000, '1m0s'],
    [3_599_999, '59m59s'],
    [3_600_000, '1h0m'],
    [90_061_000, '25h1m'],
])('%i ms of work read %s', (milliseconds, text) => {
    expect(formatWorkDuration(milliseconds)).toBe(text);
});
