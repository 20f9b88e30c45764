import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { fieldsOf } from '@/utils/values/fields';
import { getCommandFolder } from '../words/commandFolder';
import { getCommandNotes } from '../words/commandNotes';
import { firstOf, listOf } from '../words/inputValues';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { getKnownToolTitle, knownTools } from '../words/knownTools';
import { getShellControl, getTerminalToolCommand } from '../words/terminalCalls';
import { getToolSummaryCategory, isInteractiveQuestionToolName, isMCPToolName } from '../words/toolCategories';
import { type Glyph, getParsedCommandIcon, getToolCategoryIcon } from '../words/toolGlyphs';
import { formatMCPTitle, getToolActivityLabel, getToolDisplayTitle } from '../words/toolLabels';
import { parseToolUseError } from '../words/toolResults';
import { pathIn } from '../words/toolRules';
import { wasRefused } from '../words/wasRefused';
import type { ToolViewProps } from './toolViewProps';

export type CardMark = 'none' | 'running' | 'refused' | 'failed';

export type CardLook = { icon: Glyph; isIconMuted: boolean; mark: CardMark } & (
    | {
          kind: 'row';
          label: string;
          /**
           * The label is a command that waits for permission: the row shows as many of its lines as fit, not just one.
           */
          isAsked?: true;
          /** Where that command runs, if not in the session's folder. */
          folder?: string;
          /** What the call says besides its command. */
          notes?: string;
      }
    | { kind: 'card'; title: string; subtitle?: string; showsError: boolean }
);

export function shouldUseCompactToolRow({ name }: ToolCall, compactSetting: boolean, hasInlineView = true): boolean {
    if (name === 'file' || isInteractiveQuestionToolName(name)) return false;
    return compactSetting || !hasInlineView;
}

function iconOf(tool: ToolCall): Pick<CardLook, 'icon' | 'isIconMuted'> {
    const { name, input } = tool;
    // While a command waits for permission, the icon stands for the whole command, not for its first step.
    const steps = isAwaitingPermission(tool) ? [] : listOf(fieldsOf(input).parsed_cmd);
    const icon =
        name === 'CodexBash' && steps.length > 0
            ? getParsedCommandIcon(firstOf(steps).type)
            : (knownTools.get(name)?.icon ?? getToolCategoryIcon(getToolSummaryCategory(name)));
    if (icon) return { icon, isIconMuted: false };
    const plain = isMCPToolName(name) ? 'extension-puzzle-outline' : 'construct-outline';
    return { icon: { font: 'Ionicons', name: plain }, isIconMuted: true };
}

function isMinimal(call: ToolViewProps): boolean {
    const entry = knownTools.get(call.tool.name);
    if (!entry) return isMCPToolName(call.tool.name) || call.metadata?.flavor === 'gemini';
    return typeof entry.minimal === 'function' ? entry.minimal(call) : entry.minimal === true;
}

function subtitleOf(call: ToolViewProps): string | undefined {
    const { tool } = call;
    const entry = knownTools.get(tool.name);
    if (entry) return entry.extractSubtitle?.(call);
    // Neither the title nor the diff of an editor outside the catalogue says which file it is about.
    return getToolSummaryCategory(tool.name) === 'edit' ? pathIn('file_path')(call) : undefined;
}

function markOf(tool: ToolCall): CardMark {
    const { name, state } = tool;
    if (wasRefused(tool)) return 'refused';
    if (state === 'error') return 'failed';
    return state === 'running' && !knownTools.get(name)?.noStatus ? 'running' : 'none';
}

/** The form that a call takes in the transcript, and the words of its header. */
export function getCardLook(call: ToolViewProps, compactSetting: boolean, hasView: boolean): CardLook {
    const { tool } = call;
    const isToolUseError = tool.state === 'error' && parseToolUseError(tool.result).isToolUseError;
    const common = { ...iconOf(tool), mark: markOf(tool) };

    const command = getTerminalToolCommand(tool);
    if (isAwaitingPermission(tool)) {
        // While a call waits for permission, only a command takes a row. Everything else needs a card, to show what
        // would be allowed.
        if (command !== undefined && !getShellControl(tool)) {
            const beside = { folder: getCommandFolder(call), notes: getCommandNotes(tool) };
            return { ...common, kind: 'row', label: command, isAsked: true, ...beside };
        }
    } else if (
        shouldUseCompactToolRow(tool, compactSetting, hasView) ||
        isToolUseError ||
        isMinimal(call) ||
        command !== undefined
    ) {
        return { ...common, kind: 'row', label: getToolActivityLabel(tool, call.metadata) };
    }

    const entry = knownTools.get(tool.name);
    return {
        ...common,
        kind: 'card',
        title: isMCPToolName(tool.name)
            ? formatMCPTitle(tool.name)
            : (getKnownToolTitle(call) ?? getToolDisplayTitle(tool)),
        subtitle: subtitleOf(call) || undefined,
        showsError:
            common.mark === 'refused'
                ? getRefusalWords(tool.result) !== undefined
                : common.mark === 'failed' && !!tool.result && !(hasView && entry?.hideDefaultError),
    };
}
