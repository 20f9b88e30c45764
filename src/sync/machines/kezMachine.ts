import type { MachineMetadata } from '@/wire/metadata';

type MaybeMetadata = MachineMetadata | null | undefined;

/** The machine says itself that it is the Kez harness. */
export function isMarkedAsKez(metadata: MaybeMetadata): boolean {
    return metadata?.machineKind === 'kez' || metadata?.kezOnly === true || metadata?.client?.id === 'kez';
}

/**
 * Whether the machine is the Kez harness. A daemon that has found other tools beside Kez is not: it is the command-line
 * daemon, which starts those.
 */
export function isKezMachine(metadata: MaybeMetadata): boolean {
    if (isMarkedAsKez(metadata)) return true;
    const { kez, detectedAt: _, ...others } = metadata?.cliAvailability ?? {};
    return kez === true && !Object.values(others).includes(true);
}
