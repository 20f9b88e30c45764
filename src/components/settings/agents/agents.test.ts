/*
 * Checks what the agent settings show: the detail and options of each default field, and the
 * order, texts and targets of the computer rows. The fields are built from the app's real tables
 * of modes and models, so a change of a default or a name there has to be followed here. The
 * computers pass through collectMachineChoices first, as it decides which machines share a row.
 */
import { expect, it } from 'vitest';
import type { AgentDefaultOverride, AgentKey } from '@/sync/agents/agentDefaults';
import { collectMachineChoices } from '@/sync/machines/machineChoices';
import type { Machine } from '@/sync/records';
import { sampleMachine } from '@/sync/storage/testing/sampleRecords';
import { computerRows } from './computerRows';
import { defaultFields } from './defaultFields';

// "gone" is in no table and is shown as its bare key. The last case expects two details instead of
// three: that model has no effort levels, so the effort field is left out although "high" is
// stored.
it.each<[AgentKey, AgentDefaultOverride, string[]]>([
    ['claude', {}, ['Default (Auto)', 'Default (Opus 5)', 'Default (Medium)']],
    ['claude', { permissionMode: 'dontAsk', modelMode: 'gone', effortLevel: 'xhigh' }, ['Edits', 'gone', 'xHigh']],
    ['codex', { modelMode: 'mine', effortLevel: 'ultra' }, ['Default (Auto)', 'mine', 'ultra']],
    ['agy', { effortLevel: 'high' }, ['Default (Default)', 'Default (Gemini 3.8 Flash)', 'High']],
    [
        'agy',
        { modelMode: 'GPT-OSS 120B (Medium)', effortLevel: 'high' },
        ['Default (Default)', 'GPT-OSS 120B (Medium)'],
    ],
])('%s with %j', (agent, override, details) => {
    expect(defaultFields({ [agent]: override }, agent).map(({ detail }) => detail)).toEqual(details);
});

it('a typed model joins the list, but "default" never does', () => {
    // Index 1 is the model field, which relies on the order permission, model, effort. An added
    // model comes last in its options.
    const lastModel = (modelMode: string) => defaultFields({ codex: { modelMode } }, 'codex')[1]?.options.at(-1);
    expect(lastModel('mine')).toMatchObject({ key: 'mine', description: 'custom model' });
    expect(lastModel('default')?.key).toBe('gpt-5.6-luna');
});

it('computers stand online first, and open the machine that answers', () => {
    // The host is set to the id, so the expected names can be read off the ids below.
    const machine = (id: string, active: boolean, activeAt: number, more = {}): Machine =>
        sampleMachine({ id, active, activeAt, metadata: { ...sampleMachine().metadata!, host: id, ...more } });
    // Four machines make three computers, because "desk" names "desk-kez" as its sibling. The
    // blank platform of "old" checks that no stray separator is left before its state.
    const computers = collectMachineChoices([
        machine('old', false, 1, { platform: ' ' }),
        machine('recent', false, 9),
        machine('desk', false, 2, { siblingMachineId: 'desk-kez' }),
        machine('desk-kez', true, 3, { machineKind: 'kez', platform: 'other' }),
    ]);
    const rows = (isLineDown: boolean) =>
        computerRows(computers, isLineDown).map(({ name, subtitle, machineId }) => [name, subtitle, machineId]);
    // "desk" comes first as the one online, then "recent" with 9 before "old" with 1. It takes its
    // platform from "desk" but opens "desk-kez", the machine of the two that is online.
    expect(rows(false)).toEqual([
        ['desk', 'linux • online', 'desk-kez'],
        ['recent', 'linux • offline', 'recent'],
        ['old', 'offline', 'old'],
    ]);
    // Without a connection the text changes, but the place and the target stay.
    expect(rows(true)[0]).toEqual(['desk', 'linux • Waiting for a connection…', 'desk-kez']);
});
