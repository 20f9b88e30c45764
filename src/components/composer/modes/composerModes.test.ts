/*
 * Runs `resolveComposerModes` over a table of sessions and user defaults, and compares the keys of
 * the permission mode, model and effort level it settles on. The cases fall into two groups,
 * ordinary Claude sessions and Kez sessions, because the two rank their sources differently. An
 * expected `undefined` means that nothing is current.
 */
import { expect, it } from 'vitest';
import { sampleKezMetadata, sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { type ModeSources, resolveComposerModes } from './composerModes';

/**
 * It reports 'plan', yet the first case expects 'auto': defaults outrank the report.
 */
const claude = sampleMetadata({ flavor: 'claude', currentOperatingModeCode: 'plan' });
/**
 * The flavor is 'claude' here too, so the overrides for Claude would apply if the flavor alone
 * decided.
 */
const kez = sampleKezMetadata({
    flavor: 'claude',
    operatingModes: ['auto', 'full', 'acceptEdits'].map((code) => ({ code, value: code })),
    models: [
        {
            code: 'large',
            value: 'Large',
            providerId: 'acme',
            thinkingLevels: ['low', 'high'],
            defaultThinkingLevel: 'high',
        },
    ],
});
/**
 * Provider and code join into the key 'acme:large'. The expected effort 'high' matches the
 * `defaultThinkingLevel` of that model. With the code 'old', which is not among the models,
 * 'acme:old' stays current but has no effort level.
 */
const reporting = {
    ...kez,
    currentOperatingModeCode: 'full',
    currentModelProviderId: 'acme',
    currentModelCode: 'large',
};
/**
 * Also handed to Kez cases, to show that they are ignored there: 'full' stays, not 'acceptEdits'.
 */
const overrides = { claude: { permissionMode: 'acceptEdits', effortLevel: 'low' } };

it.each<[string, ModeSources, object | null, (string | undefined)[]]>([
    ['the defaults before the report', { metadata: claude }, null, ['auto', 'claude-opus-5', 'medium']],
    [
        'what an old computer knows',
        { metadata: { ...claude, version: '1.0.0' } },
        null,
        ['default', 'claude-opus-5', 'medium'],
    ],
    ["the user's defaults", { metadata: claude }, overrides, ['acceptEdits', 'claude-opus-5', 'low']],
    [
        'the own choice, where it is on offer',
        { metadata: claude, permissionMode: 'plan', modelMode: 'gone', effortLevel: 'max' },
        overrides,
        ['plan', 'claude-opus-5', 'max'],
    ],
    [
        'the default of the app for a default model that is gone',
        { metadata: { ...claude, currentModelCode: 'claude-sonnet-5' } },
        { claude: { modelMode: 'gone' } },
        ['auto', 'claude-opus-5', 'medium'],
    ],
    [
        'a retired mode as it is sent',
        { metadata: claude, permissionMode: 'dontAsk' },
        null,
        ['acceptEdits', 'claude-opus-5', 'medium'],
    ],
    ['what Kez reports', { metadata: reporting }, overrides, ['full', 'acme:large', 'high']],
    [
        'the own choice in Kez',
        { metadata: reporting, permissionMode: 'auto', effortLevel: 'low' },
        null,
        ['auto', 'acme:large', 'low'],
    ],
    [
        'a withdrawn model',
        { metadata: { ...reporting, currentModelCode: 'old' } },
        null,
        ['full', 'acme:old', undefined],
    ],
    [
        'no default in Kez, even for want of anything else',
        { metadata: kez },
        overrides,
        [undefined, undefined, undefined],
    ],
])('takes %s', (_, session, defaults, current) => {
    // The cast lets the table use partial overrides.
    const { permissionMode, modelMode, effortLevel } = resolveComposerModes(session, defaults as never);
    expect([permissionMode?.key, modelMode?.key, effortLevel?.key]).toEqual(current);
});
