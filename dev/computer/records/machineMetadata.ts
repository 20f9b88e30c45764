import type { MachineMetadata } from '@/wire/metadata';
import { KEZ_CATALOG, KEZ_CLIENT } from './kezCatalog';

export const HOST = 'ada-laptop';
export const CURRENT_CLI_VERSION = '1.4.0';

/** The only fields without which a phone cannot read the record. */
export function minimalMachineMetadata(homeDir: string): MachineMetadata {
    return {
        host: HOST,
        platform: 'linux',
        jorviCliVersion: CURRENT_CLI_VERSION,
        jorviHomeDir: `${homeDir}/.jorvi`,
        homeDir,
    };
}

/** The daemon of the command-line tool: it starts Claude Code, Codex and Antigravity. */
export function commandLineMachineMetadata(homeDir: string): MachineMetadata {
    return {
        ...minimalMachineMetadata(homeDir),
        username: 'ada',
        arch: 'x64',
        displayName: "Ada's laptop",
        daemonLastKnownStatus: 'running',
        daemonLastKnownPid: process.pid,
        cliAvailability: {
            claude: true,
            codex: true,
            gemini: false,
            openclaw: false,
            agy: true,
            detectedAt: Date.now(),
        },
        resumeSupport: { rpcAvailable: true, requiresSameMachine: true },
        features: ['config'],
    };
}

/** The Kez harness registers a machine of its own beside the command-line one, and the two name each other. */
export function kezMachineMetadata(homeDir: string, siblingMachineId: string): MachineMetadata {
    return {
        ...minimalMachineMetadata(homeDir),
        machineKind: 'kez',
        kezMetadataVersion: 1,
        client: KEZ_CLIENT,
        siblingMachineId,
        capabilities: { newSession: true, worktrees: true, bots: true, resume: true },
        defaults: { providerId: 'acme', modelId: 'm-large', permissionMode: 'auto', effort: 'medium' },
        ...KEZ_CATALOG,
        sessionCreation: { pendingRetryAfterMs: 1000 },
    };
}
