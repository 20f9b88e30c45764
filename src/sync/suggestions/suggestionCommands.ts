/*
 * Gathers the commands that can be suggested for a session and searches them by name and
 * description. The list is built from the store on each call, so a search sees what the session
 * reports at that moment, and a session without metadata still gets the built-in commands.
 * Checking whether a command is known is separate: it works on metadata that the caller passes in.
 */
import { ownEntry } from '@/utils/values/ownEntry';
import type { Metadata } from '@/wire/metadata';
import { sessionOf } from '../storage/sessionOf';
import { FuzzyIndex, type FuzzyOptions } from './fuzzyIndex';

export interface CommandEntry {
    /** Without its slash. */
    command: string;
    description?: string;
}

/**
 * The order matters: a blank query shows the list from its start, and equal scores keep it.
 */
const BUILT_IN_COMMANDS: readonly CommandEntry[] = [
    { command: 'compact', description: 'Compact the conversation history' },
    { command: 'clear', description: 'Clear the conversation' },
    { command: 'goal', description: 'Set a session goal' },
    { command: 'mcp', description: 'Show connected MCP servers' },
    { command: 'skills', description: 'Show available skills' },
];

/**
 * Used only for commands that the session reports. One without an entry here gets no description.
 */
const DESCRIPTIONS: Record<string, string> = {
    reset: 'Reset the session',
    debug: 'Show debug information',
    stop: 'Stop current operation',
    abort: 'Abort current operation',
    cancel: 'Cancel current operation',
};

/** These make sense only at the agent's own terminal. */
export const IGNORED_COMMANDS: readonly string[] = [
    'add-dir',
    'agents',
    'config',
    'statusline',
    'bashes',
    'settings',
    'cost',
    'doctor',
    'exit',
    'help',
    'ide',
    'init',
    'install-github-app',
    'memory',
    'migrate-installer',
    'model',
    'pr-comments',
    'release-notes',
    'resume',
    'status',
    'bug',
    'review',
    'security-review',
    'terminal-setup',
    'upgrade',
    'vim',
    'permissions',
    'hooks',
    'export',
    'logout',
    'login',
];

/** Whether the session knows this command. That includes commands that are never suggested. */
export function isKnownCommand(metadata: Metadata | null | undefined, name: string): boolean {
    // Case is ignored here, while the list of suggestions compares names exactly.
    const isIt = (command: string) => command.toLowerCase() === name.toLowerCase();
    const { slashCommands = [], skills = [] } = metadata ?? {};
    return BUILT_IN_COMMANDS.some(({ command }) => isIt(command)) || slashCommands.some(isIt) || skills.some(isIt);
}

/** The built-in commands, then those that the session reports, then its skills. */
export function getAllCommands(sessionId: string): CommandEntry[] {
    const metadata = sessionOf(sessionId)?.metadata;
    // A copy, because pushing to the shared constant would carry one session's commands over to
    // all others.
    const commands = [...BUILT_IN_COMMANDS];
    // Starting with the ignored and built-in names lets one check drop both, as well as a skill
    // named like an earlier command.
    const taken = new Set([...IGNORED_COMMANDS, ...commands.map(({ command }) => command)]);
    for (const command of [...(metadata?.slashCommands ?? []), ...(metadata?.skills ?? [])]) {
        if (taken.has(command)) continue;
        taken.add(command);
        // A plain index would find the inherited function for a command named `constructor`.
        commands.push({ command, description: ownEntry(DESCRIPTIONS, command) });
    }
    return commands;
}

export async function searchCommands(
    sessionId: string,
    query: string | null | undefined,
    { limit = 10, threshold = 0.3 } = {},
): Promise<CommandEntry[]> {
    const commands = getAllCommands(sessionId);
    if (!query?.trim()) return commands.slice(0, limit);
    // A match in the name counts for more than one in the description.
    const keys: FuzzyOptions<CommandEntry>['keys'] = [
        { name: 'command', weight: 0.7 },
        { name: 'description', weight: 0.3 },
    ];
    const index = new FuzzyIndex(commands, { keys, threshold });
    // The search gives null only when a signal ends it, and none is passed here.
    return (await index.search(query, limit)) ?? [];
}
