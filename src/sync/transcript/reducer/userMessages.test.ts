/*
 * Checks how the reducer shows the user's own messages while the phone's echo, the relay's copy,
 * the relay's id and the agent's receipts come in differing orders. The tests feed sample records
 * into a state made by createReducer, which carries ids, waiting receipts and entries from one
 * call to the next, so the order of the calls is part of what is tested. A reducer call is read
 * for what it returned as messages, so tests that need the whole transcript gather the results by
 * id. The later tests cover commands and words that the harness writes a second time, and feed the
 * same records in several batchings that must agree.
 */
import { expect, it } from 'vitest';
import { compareByAge, messageSortKey, PENDING_SORT_OFFSET } from '../messageSortKey';
import type { Message, NormalizedMessage } from '../messageTypes';
import { call, event, fromAgent, fromUser, text } from '../testing/sampleRecords';
import { createReducer, type ReducerState, reducer, registerUserMessageServerIds } from './reducer';

/**
 * With this option a message whose id equals its localId is held as pending. Without it, the echo
 * shows at once as an ordinary message.
 */
const held = { holdUserMessagesUntilAccepted: true };
/**
 * Equal id and localId without a seq are what isUnsent looks for, so this stands for the phone's
 * own record before the relay has it.
 */
const echo = fromUser(1, 'Hi', { id: 'local', localId: 'local', seq: undefined });
const stored = fromUser(2, 'Hi', { localId: 'local' });
const accepted = event(5, { type: 'user-message-accepted', ref: 'm2' });
const refused = event(6, { type: 'user-message-rejected', ref: 'm2', reason: 'Queue is full' });
/**
 * The ref is the local id, and together with a reason that marks the app's own giving up. Receipts
 * from the agent name m2 instead.
 */
const gaveUp = event(4, { type: 'user-message-rejected', ref: 'local', reason: 'No connection' });
const toldAgain = event(9, { type: 'user-message-rejected', ref: 'local', reason: 'No connection' });

const answer = [{ localId: 'local', serverId: 'm2' }];

/** The only message as it stands after these steps. */
function follow(...steps: (NormalizedMessage | typeof answer)[]) {
    const state: ReducerState = createReducer();
    // An array is the relay's answer and goes to registerUserMessageServerIds. Other steps are
    // records, reduced one at a time against the same state.
    const shown = steps.flatMap((step) =>
        Array.isArray(step) ? registerUserMessageServerIds(state, step) : reducer(state, [step], null, held).messages,
    );
    // A second id would mean that the relay's copy was shown beside the echo instead of being
    // joined to it.
    expect(new Set(shown.map(({ id }) => id)).size).toBe(1);
    return shown.at(-1);
}

// Two rows show which receipt wins. In "is accepted", the refusal at 6 finds the message already
// settled and changes nothing. In "is accepted on a newer page", both receipts wait for m2, and
// the one at 5 replaces the one at 6 because it reads earlier. In the last row the receipt at 5
// also waits, until the stored copy undoes the giving up and then settles the message at 5.
it.each<[what: string, steps: Parameters<typeof follow>, message: object]>([
    ['waits for its agent', [echo, answer, stored], { pending: true, sortAt: 2 + PENDING_SORT_OFFSET }],
    ['is accepted', [echo, answer, accepted, refused], { sortAt: 5 }],
    ['is refused', [echo, stored, refused], { sortAt: 6, sendError: 'Queue is full' }],
    ['is accepted before the relay has answered', [echo, accepted, answer], { sortAt: 5 }],
    ['is accepted on a newer page', [refused, accepted, stored], { sortAt: 5 }],
    ['is shown after the relay has answered', [answer, accepted, echo], { sortAt: 5 }],
    ['was given up', [echo, gaveUp], { sortAt: 4, sendError: 'No connection' }],
    ['was given up, and is told of again', [echo, gaveUp, toldAgain], { sortAt: 9, sendError: 'No connection' }],
    ['was given up but had reached the relay', [echo, gaveUp, stored], { pending: true }],
    ['was given up but reached the agent', [echo, gaveUp, accepted, stored], { sortAt: 5 }],
])('shows one message that %s', (_what, steps, message) => {
    // The defaults make both keys present, since toMatchObject tells a missing key from an
    // undefined one. A row that leaves out pending or sendError thereby claims that it is
    // undefined.
    const { pending, sendError, ...shown } = { pending: undefined, sendError: undefined, ...follow(...steps) };
    expect({ ...shown, pending, sendError }).toMatchObject({ pending: undefined, sendError: undefined, ...message });
});

it('stands below the answer that the agent finished first, even if the relay gives both one time', () => {
    const state = createReducer();
    // Both records carry time 9, so only their order can part them: the receipt keeps seq 5
    // against 3 for the answer, and settling copies the receipt's order into sortOrder.
    const end = [fromAgent(3, [text('Done')], { createdAt: 9 }), { ...accepted, createdAt: 9 }];
    const { messages } = [[stored], end].map((records) => reducer(state, records, null, held)).at(-1)!;
    // compareByAge puts the newest first, so the user's message leading the list means that it
    // stands below the answer.
    expect(messages.sort(compareByAge).map(({ kind }) => kind)).toEqual(['user-text', 'agent-text']);
});

it('names the messages that a receipt has settled', () => {
    const state = createReducer();
    const [message] = reducer(state, [echo], null, held).messages;
    // The receipt names m2, which no message has yet, so it waits and settles nothing. The stored
    // copy then links m2 to the echo and releases it.
    expect(reducer(state, [accepted], null, held).settledMessageIds).toBeUndefined();
    expect(reducer(state, [stored], null, held).settledMessageIds).toEqual([message?.id]);
});

it('holds nothing back where the agent sends no receipts, and shows what was given up', () => {
    const state = createReducer();
    const [message] = reducer(state, [echo]).messages;
    expect(message).not.toHaveProperty('pending');
    expect(message).not.toHaveProperty('sortAt');
    expect(reducer(state, [gaveUp]).messages).toMatchObject([{ sendError: 'No connection' }]);
    // Giving up had set sortAt to 4 and an error. The relay's copy clears both, so apart from its
    // new time and order the message equals the first one; toEqual ignores keys that are
    // undefined.
    expect(reducer(state, [stored]).messages).toEqual([{ ...message, createdAt: 2, order: 2, isUnsent: undefined }]);
});

it.each([5_000, 95_000])(
    'stands with its pictures where the relay has them, though the phone showed them at %i',
    (now) => {
        const state = createReducer();
        const picture = [call('p', { name: 'file' })];
        // These records have no seq and carry the phone's time, one before and one after the
        // relay's 50,000. The copies must replace that time in either case.
        const own = (localId: string) => ({ id: localId, localId, createdAt: now, seq: undefined });
        reducer(state, [fromAgent(1, picture, own('p')), fromUser(1, 'Look', own('t'))]);
        const copies = [
            fromAgent(50_000, picture, { id: 'p', localId: 'p' }),
            fromUser(50_001, 'Look', { localId: 't' }),
        ];
        // The picture is found by its unchanged id and the text by its localId, so both take the
        // relay's times by different paths.
        expect(
            reducer(state, copies)
                .messages.map(({ createdAt }) => createdAt)
                .sort(),
        ).toEqual([50_000, 50_001]);
        // A copy that is read again changes nothing.
        expect(reducer(state, copies.slice(1)).messages).toEqual([]);
    },
);

it.each([-300_000, 0, 300_000])(
    'stands below all that the relay has until it arrives, with a clock off by %i',
    (off) => {
        const state = createReducer();
        const now = 1_000_000 + off;
        const picture = [call('p', { name: 'file' })];
        const own = (localId: string) => ({ id: localId, localId, createdAt: now, seq: undefined });
        const shown = new Map<string, Message>();
        // Keeps the latest form of each message by id and returns the transcript newest first,
        // because a reducer call hands back messages of that step and not the whole list.
        const read = (...records: NormalizedMessage[]) => {
            for (const message of reducer(state, records).messages) shown.set(message.id, message);
            return [...shown.values()]
                .sort(compareByAge)
                .map((message) => ('text' in message ? message.text : 'picture'));
        };
        // With the clock 300,000 behind, the unsent records are dated 700,000, long before
        // "Before" at 999,000, yet they must still stand as the newest.
        read(fromAgent(999_000, [text('Before')]), fromAgent(1, picture, own('p')), fromUser(1, 'Look', own('t')));
        expect(read(fromAgent(1_002_000, [text('Meanwhile')]))).toEqual(['Look', 'picture', 'Meanwhile', 'Before']);
        // The relay pushes one record after the other.
        const order = ['Look', 'picture', 'Meanwhile', 'Before'];
        expect(read(fromAgent(1_003_000, picture, { id: 'p', localId: 'p' }))).toEqual(order);
        // The picture and the text now share the time 1,003,000, so the higher seq has to keep the
        // text newer than the picture.
        expect(read(fromUser(1_003_000, 'Look', { localId: 't', seq: 1_003_001 }))).toEqual(order);
        expect(read(fromAgent(1_004_000, [text('After')]))).toEqual(['After', ...order]);
    },
);

const typed = (seq: number, command: string) => fromUser(seq, command, { localId: `local${seq}` });
const writtenBack = (seq: number, name: string, words: string, more = {}) =>
    fromUser(seq, `<command-name>/${name}</command-name>\n<command-args>${words}</command-args>`, more);

// The numbers name the typed messages that end up with isRepeated. Name and arguments both have to
// match, as the last row shows with "a" against "b"; of two equal commands before the repetition,
// the later one is marked.
it.each<[what: string, records: NormalizedMessage[], repeated: number[]]>([
    [
        'the earlier one of two',
        [
            typed(1, '/compact keep it'),
            typed(2, '/tmp is full'),
            writtenBack(3, 'compact', 'keep it'),
            typed(4, '/compact'),
        ],
        [1],
    ],
    [
        'the one at work, not the next one',
        [typed(1, '/review a'), typed(2, '/review b'), writtenBack(3, 'review', 'a')],
        [1],
    ],
    ['one of the same two', [typed(1, '/review'), typed(2, '/review'), writtenBack(3, 'review', '')], [2]],
    [
        'one with a picture, which comes in blocks',
        [typed(1, '/review a'), writtenBack(2, 'review', 'a', { mayRepeat: true })],
        [1],
    ],
    ['none by what was typed at the computer', [typed(1, '/review a'), writtenBack(2, 'review', 'b')], []],
])('tells which commands the harness has repeated, live and in pages: %s', (_what, records, expected) => {
    // Live records come one by one, a page comes as one batch, and the last form reads the later
    // records before the first two, so a repetition may be known before its command.
    for (const batches of [records.map((record) => [record]), [records], [records.slice(2), records.slice(0, 2)]]) {
        const state = createReducer();
        const shown = new Map(batches.flatMap((batch) => reducer(state, batch).messages.map((one) => [one.id, one])));
        const repeated = [...shown.values()].filter((one) => one.kind === 'user-text' && one.isRepeated);
        expect(repeated.map(({ order }) => order)).toEqual(expected);
    }
});

it('takes its picture along to where it is told of again, and back when it has arrived after all', () => {
    const state = createReducer();
    const picture = fromAgent(1, [call('p', { name: 'file' })], { id: 'p', localId: 'p', seq: undefined });
    reducer(state, [picture, echo, gaveUp]);
    const toldWithPicture = event(9, { type: 'user-message-rejected', ref: 'local', reason: 'Lost', pictures: ['p'] });
    const placesOf = ({ messages }: ReturnType<typeof reducer>) => messages.map(messageSortKey);
    // The second notice moves message and picture to 9. When the stored copy arrives, the message
    // takes the relay's time 2 and the picture loses its sortAt, which leaves its own time 1.
    expect(placesOf(reducer(state, [toldWithPicture]))).toEqual([9, 9]);
    expect(placesOf(reducer(state, [stored]))).toEqual([2, 1]);
});

const sent = (seq: number) => fromUser(seq, 'Go on', { localId: `local${seq}` });
const queued = (seq: number) => fromUser(seq, 'Go on', { mayRepeat: true });
const saidAt = (seq: number, more: Partial<NormalizedMessage> = {}) => fromAgent(seq, [text('Done')], more);

// A copy pairs with one earlier message of the same role in the same turn. Two sent and two queued
// therefore leave two, while a "ready" event between them keeps both.
it.each<[what: string, records: NormalizedMessage[], shown: string[]]>([
    ['what was sent from an app', [sent(1), queued(2)], ['m1']],
    ['what was sent twice', [sent(1), sent(2), queued(3), queued(4)], ['m1', 'm2']],
    ['the same words from the app and from the computer', [sent(1), queued(2), queued(3)], ['m1', 'm3']],
    ['what was typed before it was sent', [queued(1), sent(2)], ['m1', 'm2']],
    ['the same words in the next turn', [sent(1), event(2, { type: 'ready' }), queued(3)], ['m1', 'm3']],
    ['an answer and the result of its turn', [saidAt(1), saidAt(2, { mayRepeat: true })], ['m1']],
    [
        'a result in the words of the person',
        [sent(1), fromAgent(2, [text('Go on')], { mayRepeat: true })],
        ['m1', 'm2'],
    ],
])('shows each thing once that the harness writes twice: %s', (_what, records, expected) => {
    // Reversed batches bring the copy before its original, so a copy already shown has to be taken
    // back through removedMessageIds.
    for (const batches of [[records], records.map((one) => [one]), records.map((one) => [one]).reverse()]) {
        const state = createReducer();
        const shown = new Map<string, Message>();
        for (const batch of batches) {
            const { messages, removedMessageIds = [] } = reducer(state, batch);
            for (const id of removedMessageIds) shown.delete(id);
            for (const message of messages) shown.set(message.id, message);
        }
        expect([...shown.values()].map(({ order }) => `m${order}`).sort()).toEqual(expected);
    }
});

it('knows the answer of a turn by its result, live and in pages', () => {
    const result = fromAgent(3, [{ type: 'text', text: 'Done', endsTurn: true, uuid: 'u3', parentUUID: null }], {
        mayRepeat: true,
    });
    // Both answers have the same words as the result, and the mark must land on the nearer one, 2,
    // in whichever order they are read.
    const records = [saidAt(1), saidAt(2), result];
    for (const batches of [[records], records.map((one) => [one]), records.map((one) => [one]).reverse()]) {
        const state = createReducer();
        for (const batch of batches) reducer(state, batch);
        const answers = [...state.messages.values()].filter(({ endsTurn }) => endsTurn);
        expect(answers.map(({ order }) => order)).toEqual([2]);
    }
});

it('does not take what was typed at the computer for a message that never left the phone', () => {
    const state = createReducer();
    reducer(state, [fromUser(1, 'Go on', { id: 'local', localId: 'local', seq: undefined })]);
    // The local message has no seq, so it is still unsent and the harness cannot be repeating it,
    // although the words are equal.
    expect(reducer(state, [queued(2)]).removedMessageIds).toBeUndefined();
});
