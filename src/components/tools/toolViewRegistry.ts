/*
 * Maps a tool's exact name to the component that draws its calls, once for the card in the list
 * and once for the full page. Both maps are built from the one table when the module loads, so a
 * new tool needs a row there and nothing else. The two getters read these maps; callers must
 * expect undefined for a name that has no view.
 */
import type { ComponentType } from 'react';
import { FileView } from './attachment/FileView';
import type { ToolFullViewProps, ToolViewProps } from './card/toolViewProps';
import { CodexDiffView, CodexDiffViewFull } from './edits/diffViews';
import { EditView, EditViewFull, GeminiEditView, WriteView } from './edits/editViews';
import { MultiEditView, MultiEditViewFull } from './edits/multiEditViews';
import { CodexPatchView, CodexPatchViewFull } from './edits/patchViews';
import { ExitPlanToolView } from './progress/ExitPlanToolView';
import { TaskView, TaskViewFull } from './progress/TaskView';
import { TodoView } from './progress/TodoView';
import { AskUserQuestionView, RequestUserInputView } from './prompts/questionViews';
import { BashViewFull } from './terminal/BashViewFull';
import { BashView, CodexBashView, GeminiExecuteView } from './terminal/inlineViews';
import type { DisplayedToolName } from './words/jorviToolDisplay';
import type { KnownToolName } from './words/knownTools';
import { isTerminalToolName } from './words/toolCategories';

type InlineView = ComponentType<ToolViewProps>;
type FullView = ComponentType<ToolFullViewProps>;

/** "file" is what this app itself calls a file that an agent has sent. */
type ToolName = KnownToolName | DisplayedToolName | 'file';

/** The tools' names, their view in a card, and their view on a page. */
const VIEWS: [names: ToolName[], inline: InlineView, full?: FullView][] = [
    [['Edit', 'search_replace'], EditView, EditViewFull],
    [['MultiEdit'], MultiEditView, MultiEditViewFull],
    [['Write', 'write'], WriteView, WriteView],
    [['edit'], GeminiEditView],
    [['CodexPatch', 'GeminiPatch', 'apply_patch'], CodexPatchView, CodexPatchViewFull],
    [['CodexDiff', 'GeminiDiff'], CodexDiffView, CodexDiffViewFull],
    [['Bash', 'PowerShell', 'shell_command', 'run_shell_command'], BashView, BashViewFull],
    [['CodexBash'], CodexBashView, BashViewFull],
    [['execute'], GeminiExecuteView],
    [['TodoWrite', 'update_plan'], TodoView],
    [['ExitPlanMode', 'exit_plan_mode'], ExitPlanToolView, ExitPlanToolView],
    [['Task', 'Agent'], TaskView, TaskViewFull],
    [['AskUserQuestion'], AskUserQuestionView],
    [['request_user_input'], RequestUserInputView],
    [['file'], FileView],
];

/**
 * Each name of a row becomes its own key, and case matters: `Edit` leads to `EditView`, but `edit`
 * to `GeminiEditView`. If two rows held the same name, the later one would win silently.
 */
export const toolViewRegistry: ReadonlyMap<string, InlineView> = new Map(
    VIEWS.flatMap(([names, inline]) => names.map((name) => [name, inline])),
);

export const toolFullViewRegistry: ReadonlyMap<string, FullView> = new Map(
    VIEWS.flatMap(([names, , full]) => (full ? names.map((name) => [name, full] as const) : [])),
);

export const getToolViewComponent = (name: string): InlineView | undefined => toolViewRegistry.get(name);

/**
 * The table comes first, so `CodexBash` is found there; the fallback gives a terminal tool without
 * a full view of its own the page of `BashViewFull`.
 */
export const getToolFullViewComponent = (name: string): FullView | undefined =>
    toolFullViewRegistry.get(name) ?? (isTerminalToolName(name) ? BashViewFull : undefined);
