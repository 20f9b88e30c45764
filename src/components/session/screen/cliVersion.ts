import { ownEntry } from '@/utils/values/ownEntry';
import { isVersionSupported } from '@/utils/versionUtils';
import type { Metadata } from '@/wire/metadata';

type Reported = Pick<Metadata, 'version' | 'machineId'> | null | undefined;

/** For each computer, the outdated version that the user has acknowledged. */
type Acknowledged = Record<string, string>;

export function shouldWarnOfCliVersion(metadata: Reported, acknowledged: Acknowledged): boolean {
    if (!metadata?.version || isVersionSupported(metadata.version)) return false;
    return !metadata.machineId || ownEntry(acknowledged, metadata.machineId) !== metadata.version;
}

/** Without a computer's id there is nothing under which to remember the version. */
export function acknowledgeCliVersion(metadata: Reported, acknowledged: Acknowledged): Acknowledged {
    if (!metadata?.machineId || !metadata.version) return acknowledged;
    return { ...acknowledged, [metadata.machineId]: metadata.version };
}
