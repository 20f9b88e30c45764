import type { MachineMetadata } from '@/wire/metadata';

type MaybeMetadata = MachineMetadata | null | undefined;

/** The machine says itself that it is the Kez harness. */
export function isMarkedAsKez(metadata: MaybeMetadata): boolean {
    return metadata?.machineKind === 'kez' || metadata?.kezOnly === true || metadata?.client?.id === 'kez';
}

/** A daemon that has found Kez beside other tools is still the one that starts those. */
export function isKezMachine(metadata: MaybeMetadata): boolean {
    if (isMarkedAsKez(metadata)) return true;
    const { kez, detectedAt: _, ...others } = metadata?.cliAvailability ?? {};
    return kez === true && !Object.values(others).includes(true);
}
