import { searchCommands } from '@/sync/suggestions/suggestionCommands';
import { searchFiles } from '@/sync/suggestions/suggestionFile';
import { CommandSuggestion, FileMentionSuggestion } from './AgentInputSuggestionView';
import { getActiveWordQuery } from './activeWord';
import type { AutocompleteSuggestion } from './suggestionList';

const limit = 50;

export async function getCommandSuggestions(sessionId: string, word: string): Promise<AutocompleteSuggestion[]> {
    try {
        const commands = await searchCommands(sessionId, getActiveWordQuery(word), { limit });
        return commands.map((entry) => ({
            key: `cmd-${entry.command}`,
            text: `/${entry.command}`,
            component: <CommandSuggestion {...entry} />,
        }));
    } catch (error) {
        console.error('Error fetching command suggestions:', error);
        return [];
    }
}

export async function getFileMentionSuggestions(
    sessionId: string,
    word: string,
    signal?: AbortSignal,
): Promise<AutocompleteSuggestion[] | null> {
    try {
        const entries = await searchFiles(sessionId, getActiveWordQuery(word), { limit, signal });
        if (!entries) return null;
        return entries.map(({ fullPath, ...entry }) => ({
            key: `file-${fullPath}`,
            text: `@${fullPath}`,
            component: <FileMentionSuggestion {...entry} />,
        }));
    } catch (error) {
        console.error('Error fetching file suggestions:', error);
        return [];
    }
}

/** Commands for a word that begins with "/", files for one with "@". Never fails; null when the signal ended the search. */
export async function getSuggestions(
    sessionId: string,
    word: string | null | undefined,
    signal?: AbortSignal,
): Promise<AutocompleteSuggestion[] | null> {
    if (word?.startsWith('/')) return getCommandSuggestions(sessionId, word);
    if (word?.startsWith('@')) return getFileMentionSuggestions(sessionId, word, signal);
    return [];
}
