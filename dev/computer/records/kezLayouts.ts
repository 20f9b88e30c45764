/*
 * Rewrites finished session and machine metadata into the shape that another version of Kez would
 * write. Each layout is a pair of functions from record to record: `THIS_LAYOUT` passes records
 * through, `older` drops or blanks fields, and `newer` adds fields and changes the type of some.
 * The functions return new objects and leave their input as it was, except that `THIS_LAYOUT`
 * returns the input itself.
 */
import type { MachineMetadata, Metadata } from '@/wire/metadata';

/** How one version of Kez writes its records. */
export interface KezLayout {
    session(metadata: Metadata): Metadata;
    machine(metadata: MachineMetadata): MachineMetadata;
}

export const THIS_LAYOUT: KezLayout = { session: (metadata) => metadata, machine: (metadata) => metadata };

/** Casts a record of another version, which fits none of our types. */
const foreign = <Value>(value: object) => value as Value;

/**
 * Copies the record minus the named keys. A missing record becomes `{}` and not `undefined`, so
 * the field stays present in the result.
 */
function without(record: object | undefined, ...keys: string[]): object {
    return Object.fromEntries(Object.entries(record ?? {}).filter(([key]) => !keys.includes(key)));
}

const older: KezLayout = {
    // The fields that change are taken out by name, and the rest passes through untouched. An
    // absent `models` stays `undefined`.
    session: ({ capabilities, activity, client, models, ...metadata }) =>
        foreign({
            ...metadata,
            client: without(client, 'version'),
            capabilities: without(capabilities, 'messageReceipts', 'permissionModeSelection', 'shell'),
            activity: without(activity, 'tasks'),
            models: models?.map((model) => ({ ...model, defaultThinkingLevel: null })),
        }),
    // The list always ends with an entry that has only a `value`, even if the machine had no
    // models at all.
    machine: ({ client, models, ...metadata }) =>
        foreign({
            ...metadata,
            client: without(client, 'version'),
            models: [...(models ?? []), { value: 'A model without a code' }],
            sessionCreation: null,
        }),
};

const newer: KezLayout = {
    // Spreading `undefined` adds nothing, so `lastMode` and `session` become objects even where
    // the record had none. `summary` is guarded instead, because a session without one must not
    // gain a summary that consists of `by` alone.
    session: ({ capabilities, summary, lastMode, session, ...metadata }) =>
        foreign({
            ...metadata,
            kezMetadataVersion: '3.1',
            startedBy: 'schedule',
            capabilities: { ...capabilities, attachments: { enabled: true, limits: [1, 2] }, voice: true },
            summary: summary && { ...summary, by: 'agent' },
            lastMode: { ...lastMode, speed: 'fast' },
            session: { ...session, status: { word: 'idle' } },
            mcpServers: [{ name: 'files', status: 'connected', tools: 3 }],
        }),
    machine: ({ defaults, ...metadata }) =>
        foreign({
            ...metadata,
            machineKind: 'kez-2',
            defaults: { ...defaults, effort: { of: 'm-large', level: 'high' } },
            features: { config: true },
        }),
};

/** An older Kez, and one as it may be after its next updates. Neither writes records that fit the app's types. */
export const KEZ_LAYOUTS = { older, newer };
