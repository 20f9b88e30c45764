/*
 * Pins down how a machine's metadata becomes the choices for a new Kez session, and how those
 * choices become a request. The `kez` fixture feeds both halves: the first reads the offered
 * models, modes and defaults, the second builds a start from them or expects a refusal. The last
 * table covers the wait before a pending request is sent again.
 */
import { describe, expect, it } from 'vitest';
import type { MachineMetadata } from '@/wire/metadata';
import { sampleMachine } from '../../storage/testing/sampleRecords';
import {
    buildKezSpawnConfiguration,
    findConnectedKezMachine,
    getKezMachineSessionCreation,
    resolveKezPendingRetryDelayMs,
} from './kezSpawn';

/**
 * The models are uneven on purpose: "small" has a blank name and a blank level, "mute" has an id
 * that differs from its code, and "homeless" has no provider and so is not offered. `fields` come
 * last, so a test can also blank a field with undefined.
 */
const kez = (fields: Partial<MachineMetadata> = {}): MachineMetadata => ({
    ...sampleMachine().metadata!,
    kezOnly: true,
    capabilities: { newSession: true },
    models: [
        { code: 'small', value: ' ', provider: { id: 'acme', kind: 'x', name: 'Acme' }, thinkingLevels: ['low', ' '] },
        { code: 'c', value: 'Mute', id: 'mute', providerId: 'other' },
        {
            code: 'gpt-6-astra',
            value: 'Astra',
            providerId: 'acme',
            thinkingLevels: ['a', 'b'],
            defaultThinkingLevel: 'b',
        },
        { code: 'homeless', value: 'No provider' },
    ],
    operatingModes: [
        { code: 'full', value: 'Full access' },
        { code: 'ask', value: 'Auto', description: 'asks', kind: 'auto' },
    ],
    ...fields,
});

describe('what a machine offers', () => {
    it('sorted for the menus, with defaults in its own order', () => {
        // The default model "gone" is not on offer, so "acme:small" takes its place: the first in
        // the machine's own order, although the menu begins with Astra. In the same way "full" is
        // the default mode, while "Auto" leads the menu.
        const creation = getKezMachineSessionCreation(kez({ defaults: { providerId: 'acme', modelId: 'gone' } }))!;
        expect(creation.models.map(({ key, name, thinkingLevels }) => [key, name, ...thinkingLevels])).toEqual([
            ['acme:gpt-6-astra', 'Astra', 'a', 'b'],
            ['acme:small', 'small', 'low'],
            ['other:mute', 'Mute'],
        ]);
        expect(creation.permissionModes).toEqual([
            { key: 'ask', name: 'Auto', description: 'asks', semanticKind: 'auto' },
            { key: 'full', name: 'Full access', description: null, semanticKind: null },
        ]);
        expect(creation).toMatchObject({ defaultModelKey: 'acme:small', defaultPermissionMode: 'full' });
        // An unknown model does not end in an error here; it gets the level that "acme:small" has.
        // A start with that key is refused, as the table further down shows.
        expect(creation.effortsForModel('acme:gone')).toEqual(['low']);
        expect(creation.defaultEffortForModel('acme:gpt-6-astra')).toBe('b');
    });

    it.each([
        ['not Kez', { kezOnly: false }],
        ['that starts nothing', { capabilities: { newSession: false } }],
        ['that does not tell', { capabilities: undefined }],
    ])('a machine %s offers nothing', (_, fields) => {
        const silent = sampleMachine({ metadata: kez(fields) });
        const offline = sampleMachine({ active: false, metadata: kez() });
        // `machineKind` alone is enough to make a machine a Kez one.
        const ready = sampleMachine({ id: 'ready', metadata: kez({ kezOnly: undefined, machineKind: 'kez' }) });
        expect(getKezMachineSessionCreation(silent.metadata)).toBeNull();
        expect(findConnectedKezMachine([silent, offline])).toBeNull();
        expect(findConnectedKezMachine([silent, offline, ready])).toBe(ready);
    });
});

describe('a start', () => {
    const request = { directory: '/app', clientRequestId: 'r1' };

    it('takes what is not chosen from the machine', () => {
        // `toEqual` passes over undefined fields but not over false, so a refused approval has to
        // be left out of the configuration.
        expect(buildKezSpawnConfiguration(kez(), { ...request, approvedNewDirectoryCreation: false })).toEqual({
            agent: 'kez',
            directory: '/app',
            clientRequestId: 'r1',
            providerId: 'acme',
            modelId: 'small',
            permissionMode: 'full',
            effort: 'low',
        });
        const chosen = { modelKey: 'acme:gpt-6-astra', permissionMode: 'ask', effort: 'a' };
        expect(
            buildKezSpawnConfiguration(kez(), { ...request, ...chosen, approvedNewDirectoryCreation: true }),
        ).toMatchObject({
            approvedNewDirectoryCreation: true,
            modelId: 'gpt-6-astra',
            permissionMode: 'ask',
            effort: 'a',
        });
    });

    // Level "b" is dropped without an error because the model has no levels at all. For "small",
    // which has only "low", the same choice is refused.
    it('names no reasoning level for a model that has none', () => {
        const choices = { modelKey: 'other:mute', effort: 'b' };
        const configuration = buildKezSpawnConfiguration(kez(), { ...request, ...choices });
        expect(configuration).toMatchObject({ modelId: 'mute' });
        expect(configuration).not.toHaveProperty('effort');
    });

    it.each([
        [{}, { capabilities: {} }, 'This machine is not available for Kez session creation.'],
        [{ directory: ' ' }, {}, 'A Kez session directory is required.'],
        [{ clientRequestId: '' }, {}, 'A Kez client request ID is required.'],
        [{ modelKey: 'acme:gone' }, {}, 'The selected Kez model is unavailable.'],
        [{}, { models: [] }, 'The selected Kez model is unavailable.'],
        [{ permissionMode: 'gone' }, {}, 'The selected Kez permission mode is unavailable.'],
        [{ effort: 'b' }, {}, 'The selected Kez reasoning level is unavailable for this model.'],
    ])('%j on a machine with %j is refused', (choices, fields, message) => {
        // An Error as the expected value compares the whole message, where a string would also
        // match a part of it.
        expect(() => buildKezSpawnConfiguration(kez(fields), { ...request, ...choices })).toThrow(new Error(message));
    });
});

// The answer's own wait goes before the machine's, but is kept between 250 and 10,000 ms: 10
// becomes 250, and 60,000 becomes 10,000. NaN counts as no answer, so the machine's 3000 is used;
// with neither it is 1000.
it.each([
    [undefined, null, 1000],
    [10, 3000, 250],
    [60_000, 3000, 10_000],
    [Number.NaN, 3000, 3000],
])('after "pending" with %s on a machine with %s it waits %s ms', (ofAnswer, ofMachine, wait) => {
    expect(resolveKezPendingRetryDelayMs(ofAnswer, ofMachine)).toBe(wait);
});
