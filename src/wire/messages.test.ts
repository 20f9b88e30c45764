/*
 * Checks the wire schemas for envelopes, message content and updates, along with the helpers that
 * build an envelope and cut task notifications off a text. Refusals are tested on records that are
 * otherwise well formed, so that a failure can be put down to the part under test.
 */
import { describe, expect, it } from 'vitest';
import { CoreUpdateContainerSchema } from './coreUpdates';
import { createEnvelope } from './createEnvelope';
import { MessageContentSchema } from './messages';
import { type SessionEvent, sessionEnvelopeSchema } from './sessionEnvelope';
import { stripLeadingTaskNotificationWrappers } from './taskNotifications';

const container = (body: unknown) => ({ id: 'u', seq: 3, createdAt: 4, body });

describe('session envelope', () => {
    it.each([[{ t: 'service', text: 'x' }], [{ t: 'start' }], [{ t: 'stop' }]] satisfies [SessionEvent][])(
        'lets only agents send %o',
        (ev) => {
            const result = sessionEnvelopeSchema.safeParse({ id: 'e', time: 1, role: 'user', ev });
            // Matching an array also compares its length, so the wrong role must be the one issue
            // found. Had parsing succeeded, `error` would be undefined and the match would fail
            // too.
            expect(result.error?.issues).toMatchObject([
                { path: ['role'], message: `${ev.t} events must use role "agent"` },
            ]);
            // The same event passes with the agent role, which shows that the role caused the
            // refusal.
            expect(createEnvelope('agent', ev).ev).toEqual(ev);
        },
    );

    it.each([
        ['no event', {}],
        ['an event of no known kind', { ev: { t: 'tool-call' } }],
        ['a turn that ends "canceled"', { ev: { t: 'turn-end', status: 'canceled' } }],
        ['a sub-agent id of another scheme', { subagent: 'b1946ac9-2492-4d23', ev: { t: 'turn-start' } }],
    ])('refuses %s', (_, fields) => {
        expect(sessionEnvelopeSchema.safeParse({ id: 'e', time: 1, role: 'agent', ...fields }).success).toBe(false);
    });

    it('is built with a fresh id that may name a sub-agent, and without empty options', () => {
        const text: SessionEvent = { t: 'text', text: 'hi' };
        const { id } = createEnvelope('user', text);
        // `id` and `time` fall back only on null or undefined, so '' and 0 stay, while `turn` is
        // dropped because '' is falsy. The id generated for the first envelope has to be valid as
        // `subagent`.
        const envelope = createEnvelope('agent', text, { id: '', time: 0, turn: '', subagent: id });
        expect(JSON.stringify(envelope)).toBe(
            `{"id":"","time":0,"role":"agent","subagent":"${id}","ev":{"t":"text","text":"hi"}}`,
        );
        expect(() => createEnvelope('user', { t: 'stop' })).toThrow('must use role');
    });
});

it('reads message content by role', () => {
    // `extra` is dropped at the top level, but `data` survives, because the content of an agent
    // message is a loose object.
    const output = { role: 'agent', content: { type: 'anything', data: { a: 1 } } };
    expect(MessageContentSchema.parse({ ...output, extra: 1 })).toStrictEqual(output);
    const picture = { role: 'user', content: { type: 'image', text: 'x' } };
    expect(MessageContentSchema.safeParse(picture).success).toBe(false);
});

it('tells an emptied agent state from an incomplete one, and takes only encrypted messages', () => {
    const update = (agentState: unknown) => container({ t: 'update-session', id: 's', agentState });
    expect(CoreUpdateContainerSchema.parse(update({ version: 5, value: null }))).toStrictEqual(
        update({ version: 5, value: null }),
    );
    // `value` may be null but not absent, so a version alone is not read as an emptied state.
    expect(CoreUpdateContainerSchema.safeParse(update({ version: 5 })).success).toBe(false);

    const message = { id: 'm', seq: 1, content: { t: 'encrypted', c: 'AA==' }, createdAt: 1, updatedAt: 1 };
    const arrival = (content: unknown) => container({ t: 'new-message', sid: 's', message: { ...message, content } });
    expect(CoreUpdateContainerSchema.safeParse(arrival(message.content)).success).toBe(true);
    // Differs from the accepted message in `t` alone.
    expect(CoreUpdateContainerSchema.safeParse(arrival({ t: 'plain', c: 'AA==' })).success).toBe(false);
});

// Pairs a text with what is left of it. Whitespace around removed wrappers goes too, and a nested
// wrapper's end tag does not finish the outer one. An unclosed wrapper is kept, even behind two
// closed ones. Where nothing is cut, leading spaces stay.
it.each([
    ['<task-notification>a</task-notification>  word', 'word'],
    ['\n <task-notification>a</task-notification>', ''],
    ['<task-notification>a<task-notification>b</task-notification>c</task-notification> Done.', 'Done.'],
    [
        '<task-notification>a</task-notification><task-notification>b</task-notification> <task-notification>c',
        '<task-notification>c',
    ],
    [' <task-notification>never closed', ' <task-notification>never closed'],
    ['  plain <task-notification>a</task-notification>', '  plain <task-notification>a</task-notification>'],
    ['', ''],
])('cuts leading task notifications off %j', (text, rest) => {
    expect(stripLeadingTaskNotificationWrappers(text)).toBe(rest);
});
