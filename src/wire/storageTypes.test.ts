import { describe, expect, it } from 'vitest';
import { AgentStateSchema, TodoItemsSchema } from './agentState';
import { MachineMetadataSchema, MetadataSchema } from './storageTypes';

const place = { path: '/home/ann/shop', host: 'desk' };
const mode = { providerId: 'p', modelId: 'm', effort: 'high', serviceTier: null, permissionMode: 'ask' };
const bot = { id: 'b', name: 'Ann', username: 'ann', workspaceId: 'w', orderKey: 'a0' };
const computer = { host: 'desk', platform: 'linux', jorviCliVersion: '1.2.3', jorviHomeDir: '/j', homeDir: '/h' };
const goal = { status: 'active', source: 'claude', observedAt: 5, sourceSessionId: 's', text: ' ship it ' };
const audio = { codec: 'opus', sample_rate: 48000, bitrate_kbps: 24, ogg_b64: 'T2dn', caf_b64: 'Y2Fm' };

describe('session metadata', () => {
    // Each row has one flaw, in an optional field except for the missing host, and that is enough
    // to refuse all of the metadata. The bot's name is 513 characters long, one of 1.5 changed
    // files is no whole count, and a null `defaultThinkingLevel` is refused here although a
    // computer's model may have it.
    it.each([
        ['no host', { path: '/p' }],
        ['a null version', { ...place, version: null }],
        ['a bot name beyond its length', { ...place, bot: { ...bot, name: 'x'.repeat(513) } }],
        [
            'a model without default level',
            { ...place, models: [{ code: 'a', value: 'A', defaultThinkingLevel: null }] },
        ],
        ['a model without code', { ...place, models: [{ value: 'A' }] }],
        [
            'a fraction as change count',
            { ...place, git: { changedFiles: 1.5, deletions: 0, insertions: 0, countsExact: true } },
        ],
    ])('is unreadable with %s', (_, value) => {
        expect(MetadataSchema.safeParse(value).success).toBe(false);
    });

    it('keeps what it does not declare, and null where a daemon writes null', () => {
        const value = { ...place, bot, flavor: null, modelMode: null, sandbox: { enabled: true }, later: { a: [1] } };
        expect(MetadataSchema.parse(value)).toStrictEqual(value);
    });

    it('drops a malformed draft, mode or draft time and keeps the rest', () => {
        // The key `serviceTier` must be present even though its value may be null, so `incomplete`
        // is no valid mode.
        const { serviceTier, ...incomplete } = mode;
        for (const draftUpdatedAt of [-1, 1.5, '7']) {
            const value = { ...place, draft: { ...incomplete, text: 'hi' }, lastMode: 'fast', draftUpdatedAt };
            // Three malformed fields at once still give readable metadata, unlike the flaws in the
            // table above. The times fail for different reasons: negative, fractional, and text
            // instead of a number.
            expect(MetadataSchema.parse(value)).toStrictEqual(place);
        }
        // Null is a valid value for both fields and must not be dropped like a malformed one.
        expect(MetadataSchema.parse({ ...place, draft: null, draftUpdatedAt: null })).toStrictEqual({
            ...place,
            draft: null,
            draftUpdatedAt: null,
        });
        expect(MetadataSchema.parse({ ...place, draft: { ...mode, text: 'hi', more: 1 } }).draft).toStrictEqual({
            ...mode,
            text: 'hi',
        });
    });
});

describe('agent state', () => {
    // One flaw in any of these nested records refuses the entire agent state. Spelling counts:
    // 'cancelled' is no status of a permission and 'canceled' none of a communication. Missing
    // `options` are filled in, as the next test shows, but null ones are refused.
    it.each([
        ['a null goal', { agentGoalStatus: null }],
        ['an undeclared key in the goal', { agentGoalStatus: { ...goal, extra: 1 } }],
        ['an unknown goal status', { agentGoalStatus: { ...goal, status: 'done' } }],
        ['a goal of blanks', { agentGoalStatus: { ...goal, text: '  ' } }],
        ['a permission that is "cancelled"', { completedRequests: { r: { tool: 'Bash', status: 'cancelled' } } }],
        [
            'a communication that is "canceled"',
            { completedCommunications: { c: { kind: 'form', status: 'canceled' } } },
        ],
        [
            'null options',
            {
                communications: {
                    c: { kind: 'form', form: { questions: [{ id: 'q', header: '', question: '', options: null }] } },
                },
            },
        ],
        ['a task progress beyond 1', { taskStatus: { ref: 't', state: 'running', progress: 1.5 } }],
        [
            'a spoken result in another codec',
            { resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio: { ...audio, codec: 'aac' } } },
        ],
    ])('is unreadable with %s', (_, value) => {
        expect(AgentStateSchema.safeParse(value).success).toBe(false);
    });

    // Malformed `usageLimits` are dropped as a whole, in contrast to the records in the table
    // above, and a null `taskStatus` is kept. `later` is removed from the state and from the
    // request but stays in the communication, as `tint` stays in the question. The goal's text is
    // trimmed, and absent `options` become an empty list in questions and answers.
    it('cleans each record by its own rule', () => {
        const question = { id: 'q', header: 'H', question: 'Q?', tint: 'red' };
        expect(
            AgentStateSchema.parse({
                later: 1,
                usageLimits: { capturedAt: 'yesterday' },
                taskStatus: null,
                agentGoalStatus: { ...goal, sourceRevision: 7 },
                requests: { r: { tool: 'Bash', arguments: { command: 'ls' }, later: 1 } },
                communications: { c: { kind: 'form', later: 1, form: { questions: [question] } } },
                completedCommunications: { d: { kind: 'form', status: 'answered', answers: { q: { custom: 'x' } } } },
                resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio },
            }),
        ).toStrictEqual({
            taskStatus: null,
            agentGoalStatus: { ...goal, text: 'ship it', sourceRevision: 7 },
            requests: { r: { tool: 'Bash', arguments: { command: 'ls' } } },
            communications: { c: { kind: 'form', later: 1, form: { questions: [{ ...question, options: [] }] } } },
            completedCommunications: {
                d: { kind: 'form', status: 'answered', answers: { q: { options: [], custom: 'x' } } },
            },
            resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio },
        });
    });
});

it('reads a computer without its malformed lists, and a model without default level', () => {
    const models = [{ code: 'a', value: 'A', defaultThinkingLevel: null }];
    const value = { ...computer, models, later: true };
    // `features`, `providers` and `defaults` are each dropped whole, so the result equals the
    // record before they were added. `later` stays although it is undeclared.
    expect(MachineMetadataSchema.parse({ ...value, features: 'config', providers: [{}], defaults: 1 })).toStrictEqual(
        value,
    );
    // One model without `code` costs the entire list, and the key `models` is gone from the
    // result.
    expect(MachineMetadataSchema.parse({ ...value, models: [{ value: 'A' }] })).toStrictEqual({
        ...computer,
        later: true,
    });
    // This field is not among those that are dropped: an unknown source refuses the computer.
    expect(MachineMetadataSchema.safeParse({ ...computer, shutdownSource: 'cat' }).success).toBe(false);
});

// Undeclared keys are removed from an item, but an unknown status in one item refuses the good
// ones with it.
it('refuses a todo list for one bad item', () => {
    const good = { content: 'a', status: 'pending' };
    expect(TodoItemsSchema.parse([{ ...good, activeForm: 'x' }])).toStrictEqual([good]);
    expect(TodoItemsSchema.safeParse([good, { content: 'b', status: 'done' }]).success).toBe(false);
});
