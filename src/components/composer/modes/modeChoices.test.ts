/*
 * Checks the texts that modeChoices makes for the menus and controls: the sandbox suffix, the
 * harness in the title and the shortened model name. The functions are called directly with only
 * the props they need, and the results are compared with the English texts.
 */
import { expect, it } from 'vitest';
import { sampleKezMetadata, sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { modelControlValue, permissionMenuTitle, permissionRows } from './modeChoices';

/**
 * No `permissionMode` is passed along, so the row with the key 'default' has to be the current
 * one.
 */
const availableModes = [
    { key: 'default', name: 'Default', description: null },
    { key: 'bypassPermissions', name: 'Yolo', description: null },
];

// Settings without `enabled` count as on, while an `enabled` of null counts as off.
it.each([
    [true, 'Yolo (sandboxed)'],
    [{ network: false }, 'Yolo (sandboxed)'],
    [{ enabled: 1 }, 'Yolo (sandboxed)'],
    [{ enabled: false }, 'Yolo'],
    [{ enabled: null }, 'Yolo'],
    [null, 'Yolo'],
])('with the sandbox %j the mode that never asks is "%s"', (sandbox, label) => {
    expect(permissionRows({ availableModes, metadata: sampleMetadata({ sandbox }) })).toMatchObject([
        { label: 'Default', isCurrent: true },
        { label, isCurrent: false },
    ]);
});

// A Kez session keeps the general title even with the flavor 'codex'. An agent type is enough
// without metadata.
it.each([
    [{ metadata: sampleMetadata({ flavor: 'codex' }) }, 'CODEX PERMISSION MODE'],
    [{ metadata: sampleKezMetadata({ flavor: 'codex' }) }, 'PERMISSION MODE'],
    [{ agentType: 'gemini' }, 'GEMINI PERMISSION MODE'],
])('names the harness in the title, case %#', (modes, title) => {
    expect(permissionMenuTitle(modes)).toBe(title);
});

it.each([
    ['Claude Opus 4.6 (Thinking)', 'Claude Opus 4.6…'],
    ['GPT-6 Astra Codex High', '…Astra Codex High'],
    ['GPT-6 Astra Codex Low', '…Astra Codex Low'],
])('says on its control which model is chosen: %s', (name, label) => {
    // Every case sees all three names, since a label depends on its rivals.
    const names = ['Claude Opus 4.6 (Thinking)', 'GPT-6 Astra Codex High', 'GPT-6 Astra Codex Low'];
    const availableModels = names.map((name) => ({ key: name, name, description: null }));
    expect(modelControlValue({ modelMode: { key: name, name, description: null }, availableModels })).toBe(label);
});
