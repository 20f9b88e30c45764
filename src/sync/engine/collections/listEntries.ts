import { z } from 'zod';
import { flag, nullishText, number, text } from '@/wire/fields';

/**
 * How the relay lists sessions and computers. Fields that may be missing get a default; a field of the wrong type makes
 * its entry unreadable.
 */

const count = number.nullish().transform((value) => value ?? 0);

const listed = z.object({
    // The store keeps records in plain objects by id, so the name of something that every object has cannot be an id.
    id: text.min(1).refine((id) => !(id in Object.prototype)),
    seq: count,
    createdAt: number,
    updatedAt: number,
    active: flag,
    activeAt: count,
    metadataVersion: count,
    dataEncryptionKey: nullishText,
});

export const SessionEntrySchema = listed.extend({
    metadata: text,
    agentState: nullishText,
    agentStateVersion: count,
    projectId: nullishText,
    avatar: z.unknown().optional(),
    avatarVersion: z.unknown().optional(),
});
export type SessionEntry = z.infer<typeof SessionEntrySchema>;

export const MachineEntrySchema = listed.extend({
    metadata: nullishText,
    daemonState: nullishText,
    daemonStateVersion: count,
});
export type MachineEntry = z.infer<typeof MachineEntrySchema>;

/** An entry that cannot be read costs only itself. */
export function readEntries<Entry>(schema: z.ZodType<Entry>, list: readonly unknown[]): Entry[] {
    const entries = list.flatMap((entry) => schema.safeParse(entry).data ?? []);
    if (entries.length < list.length) console.error(`Left out ${list.length - entries.length} unreadable entries`);
    return entries;
}

export function expectList(answer: unknown, failure: string): unknown[] {
    if (!Array.isArray(answer)) throw new Error(`${failure}: the answer is no list`);
    return answer;
}
