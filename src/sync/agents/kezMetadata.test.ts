/*
 * Tests what is read from the metadata of a Kez session: its abilities, its models and reasoning
 * levels, and what is shown of its status. `session` builds metadata of the newer layout and
 * `older` the same without a layout version, so many cases compare the two. The fixtures at the
 * top are shared by all tests, which copy them with changed fields instead of altering them.
 */
import { describe, expect, it } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import * as kezCapabilities from './kezCapabilities';
import * as kezModels from './kezModels';
import * as kezStatus from './kezStatus';

const provider = { id: 'acme', kind: 'claude', name: 'Acme' };
const client = { id: 'kez', name: ' Kez ', version: '2.0.0' };
/**
 * The model id holds a colon itself, so its key `acme:m:large` has two. The catalogue used below
 * does not contain this model.
 */
const mode = { providerId: 'acme', modelId: 'm:large', effort: 'max', serviceTier: null, permissionMode: 'ask' };

function session(fields: Partial<Metadata> = {}): Metadata {
    return { path: '/p', host: 'h', client, kezMetadataVersion: 1, ...fields };
}
/**
 * The explicit undefined overwrites the version 1 set by `session`; a missing version is read as
 * 0.
 */
const older = (fields: Partial<Metadata> = {}) => session({ kezMetadataVersion: undefined, ...fields });

/**
 * These are open only if the harness says yes. The order matters, since the tests below compare
 * lists of results by position.
 */
const gates = [
    kezCapabilities.kezCanReadFiles,
    kezCapabilities.kezCanBrowseFiles,
    kezCapabilities.kezCanSearchFiles,
    kezCapabilities.kezCanWriteFiles,
    kezCapabilities.kezCanAbort,
    kezCapabilities.kezCanUseShell,
    kezCapabilities.kezCanUseAttachments,
];
/**
 * These are closed only if the harness says no, so they behave differently from the gates above
 * when capabilities are missing.
 */
const selectionGates = [
    kezCapabilities.isKezModelSelectionEnabled,
    kezCapabilities.isKezPermissionSelectionEnabled,
    kezCapabilities.isKezReasoningSelectionEnabled,
];
const answers = (list: typeof gates, metadata: Metadata | null) => list.map((gate) => gate(metadata));

describe('what a session can do', () => {
    it('is everything but receipts where no harness tells', () => {
        // Three ways to be outside the newer Kez layout: no metadata, a Kez session without a
        // layout version, and a client with another id.
        for (const metadata of [null, older(), session({ client: { ...client, id: 'claude' } })]) {
            expect(answers([...gates, ...selectionGates], metadata)).not.toContain(false);
            expect(kezCapabilities.kezSendsMessageReceipts(metadata)).toBe(false);
        }
        expect(kezCapabilities.usesControlledSessionUi(null)).toBe(true);
        // This one asks for the client alone, not for the layout version, so an older Kez session
        // already differs from other harnesses.
        expect(kezCapabilities.usesControlledSessionUi(older())).toBe(false);
    });

    it('is next to nothing while the harness tells no capabilities', () => {
        expect(answers(gates, session())).not.toContain(true);
        expect(answers(selectionGates, session())).not.toContain(false);
    });

    it('needs both the capability and the call behind it', () => {
        const capabilities: Metadata['capabilities'] = {
            abort: true,
            attachments: { enabled: true, maxBytes: 1, mediaTypes: [] },
            files: { browse: true, read: true, search: true, write: false },
            messageReceipts: true,
            modelSelection: true,
            reasoningSelection: false,
            permissionModeSelection: true,
            resume: true,
            rpcMethods: ['readFile', 'writeFile', 'bash'],
            shell: true,
            steering: true,
        };
        const metadata = session({ capabilities, session: { status: 'idle', modelLocked: true } });
        // Searching fails because `ripgrep` is not among the calls, and aborting because `abort`
        // is not. Writing fails the other way round: the call is listed but the capability is
        // false. Attachments need no call.
        expect(answers(gates, metadata)).toEqual([true, true, false, false, false, true, true]);
        // The locked model wins over `modelSelection: true`.
        expect(answers(selectionGates, metadata)).toEqual([false, true, false]);
        expect(kezCapabilities.kezSendsMessageReceipts(metadata)).toBe(true);
    });
});

describe('models', () => {
    const models = [
        { code: 'a', value: ' Alpha ', provider, thinkingLevels: ['low', 'high'], defaultThinkingLevel: 'high' },
        { code: 'b', value: '', providerId: 'solo', contextWindow: 5 },
        { code: 'c', value: 'No provider', providerId: ' ' },
        { code: ' ', value: 'No id', providerId: 'solo' },
    ];

    it('are read from whichever fields the harness filled', () => {
        // The last two entries are dropped, one for its blank provider id and one for its blank
        // model id. The second has an empty name and shows its id instead. Names keep their outer
        // spaces.
        expect(kezModels.getKezModels(session({ models }))).toStrictEqual([
            {
                key: 'acme:a',
                id: 'a',
                providerId: 'acme',
                name: ' Alpha ',
                providerName: 'Acme',
                providerKind: 'claude',
                serviceTiers: [],
                thinkingLevels: ['low', 'high'],
                defaultThinkingLevel: 'high',
            },
            {
                key: 'solo:b',
                id: 'b',
                providerId: 'solo',
                name: 'b',
                providerName: 'solo',
                providerKind: 'custom',
                contextWindow: 5,
                serviceTiers: [],
                thinkingLevels: [],
                defaultThinkingLevel: null,
            },
        ]);
    });

    it('are selected by the composer, which only the newer layout has', () => {
        const fields = { models, provider, lastMode: mode, currentModelProviderId: 'solo', currentModelCode: 'b' };
        // The older layout has no composer mode, so the `currentModel` fields decide. In the newer
        // one the last mode outranks them, and its model, absent from the catalogue, is described
        // with the name and kind of the session's provider.
        expect(kezModels.getKezCurrentModel(older(fields))?.key).toBe('solo:b');
        expect(kezModels.getKezCurrentModel(session(fields))).toMatchObject({
            key: 'acme:m:large',
            name: 'm:large',
            providerName: 'Acme',
            providerKind: 'claude',
            unavailable: true,
        });
        // The provider comes from one field and the model from another: `currentModelCode` is
        // missing, so the id is taken from `model`, while `currentModelProviderId` still outranks
        // the provider there.
        const mixed = older({ currentModelProviderId: 'acme', model: { providerId: 'solo', id: 'a' } });
        expect(kezModels.getKezSelectedModelKey(mixed)).toBe('acme:a');
    });

    it.each([
        ['max', 'acme:a', 'high'],
        ['low', 'acme:a', 'low'],
        ['max', 'solo:b', null],
        ['mid', 'solo:b', 'mid'],
    ])('with effort %s on %s reason at %s', (effort, key, level) => {
        // `acme:a` brings its own levels, so `max` gives way to its default `high`. `solo:b` has
        // none and falls back to the session's `mid`; it has no default either, so `max` leaves
        // null.
        const metadata = session({
            models,
            lastMode: { ...mode, effort },
            thoughtLevels: [{ code: 'mid', value: 'Mid' }],
        });
        expect(kezModels.getKezReasoningSelection(metadata, key)).toBe(level);
    });
});

it('tells who is at work', () => {
    // No provider is described here, so the id from the last mode serves as its name, and the kind
    // is generic.
    expect(kezStatus.getKezIdentity(session({ lastMode: mode, flavor: 'x' }))).toEqual({
        clientName: ' Kez ',
        clientVersion: '2.0.0',
        providerName: 'acme',
        providerKind: 'generic',
        modelName: 'm:large',
    });
    // Blank client fields count as missing: the name gets a fallback, the version becomes null. A
    // model code is shown even though no provider is known.
    expect(
        kezStatus.getKezIdentity(older({ client: { id: 'kez', name: ' ', version: '' }, currentModelCode: 'm' })),
    ).toEqual({
        clientName: 'Kez',
        clientVersion: null,
        providerName: 'Provider',
        providerKind: 'generic',
        modelName: 'm',
    });
    expect(kezStatus.getProviderIconKind(' Claude ')).toBe('claude');
    expect(kezStatus.getProviderIconKind('gemini')).toBe('generic');
});

it('names only what is running or waiting', () => {
    const activity = {
        subagents: { running: 0, queued: 2, total: 2 },
        workflows: { running: 0, total: 4 },
        processes: { running: 1 },
        tasks: { pending: 3, inProgress: 0, completed: 1, total: 4 },
    };
    // Workflows are left out because none are running, whatever their total. Pending tasks are
    // reported as queued.
    expect(kezStatus.getKezActivityIndicators(session({ activity }))).toEqual([
        { key: 'subagents', count: 0, queued: 2 },
        { key: 'processes', count: 1 },
        { key: 'tasks', count: 0, queued: 3 },
    ]);
});

it('gives the composer a service tier only with a mode', () => {
    const draft = { ...mode, text: 'half a thou' };
    // The strict comparison tells a null `serviceTier` from a missing one: here the key must be
    // present.
    expect(kezStatus.getKezComposerState(session({ draft }))).toStrictEqual({
        text: 'half a thou',
        modelMode: 'acme:m:large',
        effortLevel: 'max',
        permissionMode: 'ask',
        serviceTier: null,
    });
    // The older layout has no mode, so `serviceTier` must be missing altogether, while the draft's
    // text is still read.
    expect(kezStatus.getKezComposerState(older({ draft }))).toStrictEqual({
        text: 'half a thou',
        modelMode: null,
        effortLevel: null,
        permissionMode: null,
    });
});
