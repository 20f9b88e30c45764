/*
 * Supplies the words of a call's page: the title in its header, and the record that developer mode
 * prints as JSON.
 */
import type { Message, ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import type { Metadata } from '@/wire/metadata';
import { trimmedText } from '../words/inputValues';
import { getKnownToolTitle } from '../words/knownTools';
import { isTerminalToolName } from '../words/toolCategories';
import { getToolActivityLabel, getToolDisplayTitle } from '../words/toolLabels';

/** Unlike the card, the page prefers the call's own title to the one in the catalogue. */
export function getToolPageTitle(tool: ToolCall | undefined, metadata: Metadata | null): string {
    if (!tool) return t('common.message');
    // A terminal call goes by its activity label, even where it has a title of its own.
    if (isTerminalToolName(tool.name)) return getToolActivityLabel(tool);
    return trimmedText(tool.title) ?? getKnownToolTitle({ tool, metadata }) ?? getToolDisplayTitle(tool);
}

export function getRawToolJson(tool: ToolCall, messages: readonly Message[]): string {
    // The fields are picked by name, so a new one on ToolCall stays out of the JSON until it is
    // added both here and in `record`.
    const { name, title, state, description, input, result, createdAt, startedAt, completedAt, permission } = tool;
    const record = {
        name,
        title,
        state,
        description,
        input,
        result,
        createdAt,
        startedAt,
        completedAt,
        permission,
        messages,
    };
    // Members that are undefined drop out of the text, while those that are null stay.
    return JSON.stringify(record, null, 2);
}
