import { ownEntry } from '@/utils/values/ownEntry';
import { isVersionSupported } from '@/utils/versionUtils';
import type { Metadata } from '@/wire/metadata';

type Reported = Pick<Metadata, 'version' | 'machineId'> | null | undefined;

/** By computer: the outdated version of which the user has taken note. */
type Acknowledged = Record<string, string>;

export function shouldWarnOfCliVersion(metadata: Reported, acknowledged: Acknowledged): boolean {
    if (!metadata?.version || isVersionSupported(metadata.version)) return false;
    return !metadata.machineId || ownEntry(acknowledged, metadata.machineId) !== metadata.version;
}

/** Without a computer there is nobody of whom to note it. */
export function acknowledgeCliVersion(metadata: Reported, acknowledged: Acknowledged): Acknowledged {
    if (!metadata?.machineId || !metadata.version) return acknowledged;
    return { ...acknowledged, [metadata.machineId]: metadata.version };
}
