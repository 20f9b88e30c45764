/*
 * Turns a word with its prefix into rows for the suggestion list. The first character picks the
 * search, the rest is the query, and each hit gets a key, the text to insert and a component. A
 * failed search is logged and becomes an empty list, whereas null from the file search is passed
 * on.
 */
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import { searchCommands } from '@/sync/suggestions/suggestionCommands';
import { searchFiles } from '@/sync/suggestions/suggestionFile';
import { CommandSuggestion, FileMentionSuggestion } from './AgentInputSuggestionView';
import { getActiveWordQuery } from './activeWord';
import type { AutocompleteSuggestion, SuggestionFetcher } from './suggestionList';

type ShowSuggestions = Parameters<SuggestionFetcher>[2];

const limit = 50;

export async function getCommandSuggestions(sessionId: string, word: string): Promise<AutocompleteSuggestion[]> {
    try {
        // No signal goes along, so a newer word does not cut this search short.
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

/**
 * `fullPath` is taken out of the entry, so the row's component does not receive it as a prop.
 */
const suggestFile = ({ fullPath, ...entry }: FileEntry): AutocompleteSuggestion => ({
    key: `file-${fullPath}`,
    text: `@${fullPath}`,
    component: <FileMentionSuggestion {...entry} />,
});

export async function getFileMentionSuggestions(
    sessionId: string,
    word: string,
    signal?: AbortSignal,
    show?: ShowSuggestions,
): Promise<AutocompleteSuggestion[] | null> {
    try {
        // Early finds go through the same mapping as the final ones, so a file keeps its key and
        // the mark can follow it.
        const onGlimpse = (found: FileEntry[]) => show?.(found.map(suggestFile));
        const entries = await searchFiles(sessionId, getActiveWordQuery(word), { limit, signal, onGlimpse });
        // Null must stay distinct from an empty array: `SuggestionList` keeps its old rows on
        // null, but clears them on [].
        return entries?.map(suggestFile) ?? null;
    } catch (error) {
        console.error('Error fetching file suggestions:', error);
        return [];
    }
}

/**
 * Commands for a word that begins with "/", files for one with "@". It never rejects, and returns null if the signal
 * has ended the search.
 */
export async function getSuggestions(
    sessionId: string,
    word: string | null | undefined,
    signal?: AbortSignal,
    show?: ShowSuggestions,
): Promise<AutocompleteSuggestion[] | null> {
    if (word?.startsWith('/')) return getCommandSuggestions(sessionId, word);
    if (word?.startsWith('@')) return getFileMentionSuggestions(sessionId, word, signal, show);
    return [];
}
