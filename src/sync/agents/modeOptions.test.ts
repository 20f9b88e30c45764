/*
 * Checks which permission modes, models and effort levels a session is offered, and how they are
 * ordered, named and shortened. The cases build small metadata objects, pass them through the
 * functions of modeOptions and compare the keys or whole options with literal lists. The built-in
 * tables serve as input and sometimes as the expected value, so a change to a table's rows or
 * their order can fail cases here. The cases share no changing state and can run in any order.
 */
import { describe, expect, it } from 'vitest';
import { t } from '@/text/t';
import type { Metadata } from '@/wire/metadata';
import { agentKeys } from './agentDefaults';
import * as labels from './modeLabels';
import * as modes from './modeOptions';
import * as tables from './modeTables';

const session = (fields: Partial<Metadata> = {}): Metadata => ({ path: '/p', host: 'h', ...fields });
/**
 * The client id and the metadata version together make the session count as a Kez one in these
 * cases. The given fields are spread last and could replace either.
 */
const kezSession = (fields: Partial<Metadata>) =>
    session({ client: { id: 'kez', name: 'Kez', version: '1' }, kezMetadataVersion: 1, ...fields });
const keys = (options: { key: string }[]) => options.map((option) => option.key);

describe('permission modes', () => {
    // The codex table in its own order without auto. Built-in modes are not sorted by rank, so
    // this order comes straight from the table.
    const codexModes = ['safe-yolo', 'read-only', 'yolo', 'default'];

    // Auto depends on the version: 1.2.0 is too old, and the prerelease 1.2.1-beta.2 is already
    // new enough. An unreadable version such as dev counts as old, but a missing one counts as
    // new.
    it.each([
        ['1.2.0', codexModes],
        ['dev', codexModes],
        ['1.2.1-beta.2', ['auto', ...codexModes]],
        ['1.2.1', ['auto', ...codexModes]],
        [undefined, ['auto', ...codexModes]],
    ])('of a codex session on version %s', (version, expected) => {
        expect(keys(modes.getAvailablePermissionModes('codex', session({ version }), t))).toEqual(expected);
    });

    it('come from the session for an agent without a fixed table', () => {
        // Listed out of order on purpose. The names get ranks 100, 20, 90 and 20, and the sort is
        // stable, so plan stays ahead of x. Only the entry whose key is also plan has its name
        // corrected; x keeps its small letter.
        const operatingModes = [
            { code: 'default', value: 'Default' },
            { code: 'plan', value: 'PLAN' },
            { code: 'b', value: 'Build, build', description: 'all of it' },
            { code: 'x', value: 'plan' },
        ];
        expect(modes.getAvailablePermissionModes('opencode', session({ operatingModes }), t)).toEqual([
            { key: 'plan', name: 'Plan', description: null },
            { key: 'x', name: 'plan', description: null },
            { key: 'b', name: 'Build', description: 'all of it' },
            { key: 'default', name: 'Default', description: null },
        ]);
        // An agent with fixed modes ignores the list in the metadata, so a key that appears only
        // in the built-in table must still be there.
        expect(keys(modes.getAvailablePermissionModes('claude', session({ operatingModes }), t))).toContain(
            'acceptEdits',
        );
        // Without a flavor the built-in modes are returned without the version filter, which is
        // why auto is present even for 1.0.0.
        expect(modes.getAvailablePermissionModes(null, session({ version: '1.0.0' }), t)[0]).toMatchObject({
            name: 'Auto',
            description: 'asks when unsure',
        });
    });

    it('of a Kez session are ranked, and show a mode that is gone', () => {
        const operatingModes = ['Full access', 'Read only', 'Auto', 'Ask first'].map((value) => ({
            code: value,
            value,
        }));
        // The current code ask equals none of the four keys, since Ask first is compared as a
        // whole. It therefore counts as a mode that is gone.
        const metadata = kezSession({ operatingModes, currentOperatingModeCode: 'ask' });
        const options = modes.getAvailablePermissionModes(undefined, metadata, t);
        // The missing mode is put in front after sorting. The others follow by rank: Auto 10, Read
        // only 40, Full access 50, and Ask first 90 because its first word is not in the rank
        // table.
        expect(keys(options)).toEqual(['ask', 'Auto', 'Read only', 'Full access', 'Ask first']);
        expect(options[0]).toMatchObject({
            disabled: true,
            description: 'Unavailable in the current Ombrix mode catalog',
        });
        // A key passed by the caller wins over the one in the metadata. Auto is in the list, so
        // nothing is added and the four modes remain.
        expect(modes.getAvailablePermissionModes(undefined, metadata, t, 'Auto')).toHaveLength(4);
    });
});

describe('models', () => {
    const models = [
        { code: 'alpha', value: 'Alpha' },
        { code: 'beta', value: 'Beta' },
    ];

    // Only codex gets a default entry in front of its own list, and not a second one when the list
    // already has it. An empty list falls back to the built-in table, which for openclaw is the
    // single default model.
    it.each([
        ['codex', models, null, ['default', 'alpha', 'beta']],
        ['codex', [...models, { code: 'default', value: 'D' }], null, ['alpha', 'beta', 'default']],
        ['gemini', models, null, ['alpha', 'beta']],
        ['openclaw', [], null, ['default']],
    ])('of %s, with its own list, %#', (flavor, listed, configured, expected) => {
        expect(keys(modes.getAvailableModels(flavor, session({ models: listed }), t, configured))).toEqual(expected);
    });

    // A configured model is appended only for agents that take other models, with a description
    // that differs by agent. Claude does not, the key default is never added, and gpt-5.6-sol is
    // already in the codex table.
    it.each([
        ['codex', 'mine', { key: 'mine', name: 'mine', description: 'custom model' }],
        ['agy', 'mine', { key: 'mine', name: 'mine', description: 'saved model' }],
        ['claude', 'mine', undefined],
        ['codex', 'default', undefined],
        ['codex', 'gpt-5.6-sol', undefined],
    ])('of %s, with %s configured', (flavor, configured, added) => {
        const builtIn = tables.getHardcodedModelModes(flavor);
        expect(modes.getAvailableModels(flavor, null, t, configured)).toEqual(added ? [...builtIn, added] : builtIn);
    });

    it('of a Kez session keep providers together and show a choice that is gone', () => {
        const entry = (providerId: string, id: string) => ({ code: id, value: id, providerId });
        // The providers are interleaved to show the regrouping: acme comes first because it is met
        // first, and its leading model moves ahead of a. The current model old is not in the list
        // at all.
        const metadata = kezSession({
            models: [entry('acme', 'a'), entry('open', 'b'), entry('acme', 'gpt-6-astra')],
            currentModelProviderId: 'open',
            currentModelCode: 'old',
        });
        // The configured key is split at its first colon, so zed is the provider and m:large the
        // model. Both missing models come last, the session's current one before the configured
        // one.
        const options = modes.getAvailableModels(undefined, metadata, t, 'zed:m:large');
        expect(keys(options)).toEqual(['acme:gpt-6-astra', 'acme:a', 'open:b', 'open:old', 'zed:m:large']);
        expect(options.slice(3)).toMatchObject([
            { name: 'old', description: 'open · unavailable', disabled: true },
            { name: 'm:large', providerId: 'zed', description: 'zed · unavailable', disabled: true },
        ]);
        // A key without a provider part cannot be split and adds nothing, which leaves three
        // listed models and the missing current one.
        expect(modes.getAvailableModels(undefined, metadata, t, 'no provider')).toHaveLength(4);
    });

    // Gemini's rows carry no provider and share one untitled group. The two Anthropic rows of agy
    // fall into one group, and groups appear in the order of their first model.
    it('fall into groups by provider', () => {
        const groups = (flavor: string) =>
            labels
                .groupModelModesByProvider(tables.getHardcodedModelModes(flavor))
                .map(({ key, title }) => [key, title]);
        expect(groups('gemini')).toEqual([['__models__', null]]);
        expect(groups('agy')).toEqual([
            ['google', 'Google'],
            ['anthropic', 'Anthropic'],
            ['openai', 'OpenAI'],
        ]);
    });

    // The limit is 16 characters before the ellipsis. Gemini 3.1 Flash Lite is cut to "Gemini 3.1
    // Flash", whose last blank is at index 10, at or after 16 - 8, so it shrinks to "Gemini 3.1".
    // A name of exactly 16 stays whole, and one without blanks is cut hard.
    it.each([
        ['Claude Sonnet 4.6 (Thinking)', 'Claude Sonnet…'],
        ['Gemini 3.1 Flash Lite', 'Gemini 3.1…'],
        ['Claude Opus 4.6 (Thinking)', 'Claude Opus 4.6…'],
        ['Gemini 3.8 Flash', 'Gemini 3.8 Flash'],
        ['x'.repeat(34), `${'x'.repeat(16)}…`],
    ])('are called on the chip: %s', (name, label) => expect(labels.truncateModelLabel(name)).toBe(label));
});

// An unknown codex model still gets the common four levels, whereas an unknown agy model gets
// none. Opencode has no entry in the effort table, although it does have modes and models.
it.each([
    ['claude', null, 5],
    ['codex', 'gpt-6-astra', 6],
    ['codex', 'mine', 4],
    ['agy', 'Gemini 3.8 Flash', 3],
    ['agy', 'mine', 0],
    ['gemini', 'gemini-2.5-pro', 0],
    ['opencode', null, 0],
])('%s with model %s has %i effort levels', (flavor, model, count) => {
    expect(modes.getEffortLevelsForModel(flavor, model)).toHaveLength(count);
});

// A model without levels has no starting effort, whatever the agent's default may be.
it.each([
    ['gemini', 'gemini-2.5-pro', null],
    ['claude', null, 'medium'],
    ['agy', 'mine', null],
])('%s with model %s starts with the effort %s', (flavor, model, effort) => {
    expect(modes.getDefaultEffortKeyForModel(flavor, model)).toBe(effort);
});

it('names effort levels', () => {
    // The levels reported by a Kez session replace those of the flavor, so claude's own five do
    // not appear, and the reported order is kept.
    const metadata = kezSession({ reasoning: { current: null, levels: ['xhigh', 'low'] } });
    expect(modes.getEffortLevelsForModel('claude', null, metadata)).toEqual([
        { key: 'xhigh', name: 'xHigh' },
        { key: 'low', name: 'Low' },
    ]);
});

it('offers the levels of the default model before one is chosen', () => {
    // The counts follow the order of agentKeys, so a new or moved agent changes this list. Codex
    // gets 4 because no model means the common levels; agy gets 3 because its default model is
    // looked up instead of null.
    expect(agentKeys.map((agent) => modes.getHardcodedEffortLevels(agent).length)).toEqual([5, 4, 0, 0, 3]);
});

it('takes the first candidate that is on offer as the current option', () => {
    const options = tables.getHardcodedPermissionModes('gemini', t);
    // The order of the candidates decides, not that of the options: yolo stands first in the
    // table, yet default wins because it is tried earlier. Null, an empty key and the unknown plan
    // are passed over.
    expect(modes.resolveCurrentOption(options, [null, '', 'plan', 'default', 'yolo'])?.key).toBe('default');
    expect(modes.resolveCurrentOption(options, ['plan'])).toBeNull();
    expect(labels.getPermissionModeShortLabel({ name: ' Full  access ' })).toBe('Full');
    expect(labels.getPermissionModeShortLabel({ name: ' ' })).toBeNull();
});
