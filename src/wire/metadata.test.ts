import { describe, expect, it } from 'vitest';
import { readAgentState, TodoItemsSchema } from './agentState';
import { readMachineMetadata, readMetadata } from './metadata';

/**
 * The two fields that session metadata must have. Cases build on it so that a null result comes
 * from the odd field and not from a missing path or host.
 */
const place = { path: '/home/ann/shop', host: 'desk' };
const mode = { providerId: 'p', modelId: 'm', effort: 'high', serviceTier: null, permissionMode: 'ask' };
const computer = { host: 'desk', platform: 'linux', jorviCliVersion: '1.2.3', jorviHomeDir: '/j', homeDir: '/h' };
const goal = { status: 'active', source: 'claude', observedAt: 5, sourceSessionId: 's', text: ' ship it ' };
const audio = { codec: 'opus', sample_rate: 48000, bitrate_kbps: 24, ogg_b64: 'T2dn', caf_b64: 'Y2Fm' };

describe('session metadata', () => {
    // Two different checks lead to null here. A missing or malformed `path` or `host` still fails
    // after the misfits are left out, as does a value that is no object. A bad `client` or
    // `flavor` is optional and would just be dropped, so `readMetadata` compares the raw value
    // with what was read: `client: null` is not undefined, yet nothing was read from it, and the
    // result is null.
    it.each([
        ['no host', { path: '/p' }],
        ['a path that is no text', { ...place, path: 5 }],
        ['a harness without an id', { ...place, client: { name: 'Kez' } }],
        ['no harness where one should be', { ...place, client: null }],
        ['a flavor that is no text', { ...place, flavor: ['claude'] }],
        ['nothing in it', null],
    ])('is unreadable with %s', (_, value) => {
        expect(readMetadata(value)).toBeNull();
    });

    it('keeps what it does not declare, and null where a daemon writes null', () => {
        const value = { ...place, bot: { id: 'b' }, flavor: null, modelMode: null, sandbox: {}, later: { a: [1] } };
        expect(readMetadata(value)).toStrictEqual(value);
    });

    // Left is the input, right is what remains of it. A misfit costs the smallest part that can
    // go: `version: 2` leaves the client with its id, and the model without `code` and the plain
    // 'c' leave the list. Where a required member is bad, the loss moves up a level: 1.5 is no
    // count, `git` cannot do without `changedFiles`, so all of `git` goes. Two fields are replaced
    // instead of dropped: an unreadable Kez version becomes 1 and an unreadable `modelLocked`
    // becomes false.
    it.each([
        [{ version: null, startedBy: 'a cat', tools: 'all' }, {}],
        [{ client: { id: 'kez', version: 2 } }, { client: { id: 'kez' } }],
        [{ kezMetadataVersion: '2' }, { kezMetadataVersion: 1 }],
        [{ bot: { id: 'b', name: 'x'.repeat(513), orderKey: null } }, { bot: { id: 'b' } }],
        [{ summary: { text: 'Fix', updatedAt: null } }, { summary: { text: 'Fix' } }],
        [
            {
                models: [{ code: 'a', defaultThinkingLevel: 5, contextWindow: '9' }, { value: 'B' }, 'c'],
                skills: ['x', 5],
            },
            { models: [{ code: 'a' }], skills: ['x'] },
        ],
        [{ git: { changedFiles: 1.5, deletions: 0, insertions: 0 } }, {}],
        [{ session: { status: 'idle', modelLocked: 'yes' } }, { session: { status: 'idle', modelLocked: false } }],
    ])('%j is read as %j', (odd, read) => {
        expect(readMetadata({ ...place, ...odd })).toStrictEqual({ ...place, ...read });
    });

    it('says of what an older harness does not tell that it has not, but that everything can be chosen', () => {
        const { capabilities, activity } = readMetadata({
            ...place,
            capabilities: { abort: true, files: { read: true }, modelSelection: 'yes' },
            activity: { processes: { running: 1 } },
        })!;
        // Defaults point in different directions: an ability that is not reported counts as
        // absent, but the choice of model and permission mode counts as possible, even when the
        // value is the unreadable 'yes'. `toMatchObject` ignores further defaults that the schema
        // fills in.
        expect(capabilities).toMatchObject({
            abort: true,
            steering: false,
            files: { read: true, write: false },
            attachments: { enabled: false },
            modelSelection: true,
            permissionModeSelection: true,
            rpcMethods: [],
        });
        expect(activity).toMatchObject({ processes: { running: 1 }, tasks: { pending: 0 } });
    });

    it('holds a draft and a mode whole or not at all', () => {
        // `serviceTier` may be null but its key is required, so taking it out makes the mode, and
        // any draft built on it, incomplete.
        const { serviceTier, ...incomplete } = mode;
        for (const draftUpdatedAt of [-1, 1.5, '7']) {
            const value = { ...place, draft: { ...incomplete, text: 'hi' }, lastMode: 'fast', draftUpdatedAt };
            // Draft, mode and time all vanish together with their keys; the draft's readable text
            // is not kept without its mode.
            expect(readMetadata(value)).toStrictEqual(place);
        }
        const value = { ...place, draft: null, draftUpdatedAt: null };
        expect(readMetadata(value)).toStrictEqual(value);
        // The draft schema is not loose, unlike the metadata around it, so `more` is removed and
        // the draft itself stays.
        expect(readMetadata({ ...place, draft: { ...mode, text: 'hi', more: 1 } })?.draft).toStrictEqual({
            ...mode,
            text: 'hi',
        });
    });
});

describe('agent state', () => {
    const request = { tool: 'Bash', arguments: { command: 'ls' }, createdAt: 5 };
    const question = { id: 'q', header: 'H', question: 'Q?' };
    const form = (...questions: object[]) => ({ kind: 'form', form: { questions } });
    const answered = { kind: 'form', status: 'answered' };

    // Each row gives the odd input and what is left of it. The goal goes as a whole for one bad or
    // undeclared key, and so does a spoken result with the wrong codec, while a task loses just
    // its `progress` of 1.5. Entries differ too: the open request `odd: 5` disappears, but the
    // completed `s: null` stays as an empty record, so its id is still listed as completed. One
    // option without a label turns the whole form into null instead of shortening the list of
    // options.
    it.each([
        ['a null goal', { agentGoalStatus: null }, {}],
        ['an undeclared key in the goal', { agentGoalStatus: { ...goal, extra: 1 } }, {}],
        ['an unknown goal status', { agentGoalStatus: { ...goal, status: 'done' } }, {}],
        ['a goal of blanks', { agentGoalStatus: { ...goal, text: '  ' } }, {}],
        [
            'an unreadable time',
            { requests: { r: { ...request, createdAt: 'now' }, odd: 5 }, controlledByUser: 'perhaps' },
            { requests: { r: { tool: 'Bash', arguments: { command: 'ls' } } } },
        ],
        [
            'decisions of another kind',
            { completedRequests: { r: { ...request, status: 'expired' }, s: null, t: { status: 'denied', mode: 5 } } },
            { completedRequests: { r: request, s: {}, t: { status: 'denied' } } },
        ],
        [
            'a communication that is completed in another way',
            { completedCommunications: { c: { ...answered, status: 'canceled' }, d: 'done' } },
            { completedCommunications: { c: { kind: 'form' }, d: {} } },
        ],
        [
            'null options',
            { communications: { c: form({ ...question, options: null }) } },
            { communications: { c: form({ ...question, options: [] }) } },
        ],
        [
            'an option without a label, which leaves no form',
            { communications: { c: form({ ...question, options: [{ label: 'A' }, {}] }) } },
            { communications: { c: { kind: 'form', form: null } } },
        ],
        [
            'a task progress beyond 1',
            { taskStatus: { ref: 't', state: 'running', progress: 1.5 } },
            { taskStatus: { ref: 't', state: 'running' } },
        ],
        [
            'a spoken result in another codec',
            { resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio: { ...audio, codec: 'aac' } } },
            {},
        ],
    ])('with %s loses only that', (_, odd, read) => {
        // A valid neighbor that must survive the misfit. Rows with their own `requests` replace it
        // on both sides, because the spread is shallow and comes later.
        const others = { requests: { other: request } };
        expect(readAgentState({ ...others, ...odd })).toStrictEqual({ ...others, ...read });
    });

    // Undeclared keys fare differently by place: `later` is removed from the state and from a
    // request, but stays in a communication, as `tint` does in a question. The goal's text loses
    // its outer blanks, absent `options` become an empty list, and `usageLimits` keeps its
    // readable window without the bad time.
    it('cleans each record by its own rule', () => {
        const tinted = { ...question, tint: 'red' };
        expect(
            readAgentState({
                later: 1,
                usageLimits: { capturedAt: 'yesterday', windows: [{ id: 'five_hour' }, {}] },
                taskStatus: null,
                agentGoalStatus: { ...goal, sourceRevision: 7 },
                requests: { r: { ...request, later: 1 } },
                communications: { c: { ...form(tinted), later: 1 } },
                completedCommunications: { d: { ...answered, answers: { q: { custom: 'x' } } } },
                resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio },
            }),
        ).toStrictEqual({
            usageLimits: { windows: [{ id: 'five_hour' }] },
            taskStatus: null,
            agentGoalStatus: { ...goal, text: 'ship it', sourceRevision: 7 },
            requests: { r: request },
            communications: { c: { ...form({ ...tinted, options: [] }), later: 1 } },
            completedCommunications: { d: { ...answered, answers: { q: { options: [], custom: 'x' } } } },
            resultVoice: { ref: 'r', text: 'Done', duration_ms: 5, audio },
        });
    });
});

// An unreadable entry leaves its list and the list stays, so `providers: [{}]` becomes an empty
// list, while `features` and `defaults`, which are no list and no object at all, lose their keys.
it('reads a computer without what does not fit, unless it does not say who it is', () => {
    const odd = {
        models: [{ code: 'a', value: 'A', defaultThinkingLevel: null }, { value: 'B' }],
        cliAvailability: { claude: true, codex: 'yes', detectedAt: 5 },
        shutdownSource: 'cat',
        features: 'config',
        providers: [{}],
        defaults: 1,
        later: true,
    };
    expect(readMachineMetadata({ ...computer, ...odd }).data).toStrictEqual({
        ...computer,
        models: [{ code: 'a', value: 'A', defaultThinkingLevel: null }],
        cliAvailability: { claude: true, detectedAt: 5 },
        providers: [],
        later: true,
    });
    // `platform` is required, so leaving out the null does not help and the read fails. This
    // reader returns the parse result, not null as `readMetadata` does.
    expect(readMachineMetadata({ ...computer, platform: null }).success).toBe(false);
});

// The undeclared `activeForm` is removed without harm, but one unknown status fails the list,
// including its good item.
it('refuses a todo list for one bad item', () => {
    const good = { content: 'a', status: 'pending' };
    expect(TodoItemsSchema.parse([{ ...good, activeForm: 'x' }])).toStrictEqual([good]);
    expect(TodoItemsSchema.safeParse([good, { content: 'b', status: 'done' }]).success).toBe(false);
});
