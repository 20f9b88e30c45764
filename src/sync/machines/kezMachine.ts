import type { MachineMetadata } from '@/wire/storageTypes';

export function isKezMachine(metadata: MachineMetadata | null | undefined): boolean {
    return (
        metadata?.machineKind === 'kez' ||
        metadata?.kezOnly === true ||
        metadata?.client?.id === 'kez' ||
        metadata?.cliAvailability?.kez === true
    );
}
