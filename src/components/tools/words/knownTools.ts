import type { ZodType } from 'zod';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { t } from '@/text/t';
import { readCommandTitle } from './commandTitle';
import { firstOf, nonEmptyText, textOf } from './inputValues';
import { isAwaitingPermission } from './isAwaitingPermission';
import type { ToolCategory } from './jorviToolDisplay';
import {
    type Glyph,
    ICON_EDIT,
    ICON_EXIT,
    ICON_QUESTION,
    ICON_READ,
    ICON_REASONING,
    ICON_SEARCH,
    ICON_TASK,
    ICON_TERMINAL,
    ICON_TODO,
    ICON_WEB,
} from './toolGlyphs';
import * as rules from './toolRules';
import { inputOf, type MinimalRule, pathIn, type TextRule, type TitleContext } from './toolRules';
import * as schemas from './toolSchemas';

/** How calls of a tool look and are treated. A flag that is not set counts as false. */
interface KnownTool {
    category: ToolCategory;
    title?: string | ((context: TitleContext) => string);
    icon: Glyph;
    /** Calls take one line in place of a card. */
    minimal?: boolean | MinimalRule;
    input?: ZodType;
    result?: ZodType;
    extractSubtitle?: TextRule;
    /** Calls are never drawn. */
    hidden?: true;
    /** No sign of activity while a call runs. */
    noStatus?: true;
    /** The tool's own view tells of its errors. */
    hideDefaultError?: true;
    /** The tool's own view names its files. */
    hasOwnHeader?: true;
    /** A tap on the header leads to the file. */
    opensFile?: true;
    /** The answers to its permission request may offer to allow all edits. */
    isEditor?: true;
    /** The person answers the call itself. */
    isQuestion?: true;
    /** The call puts a plan before the person. */
    isPlan?: true;
}

type NameKey = Parameters<typeof t>[0] extends infer Key
    ? Key extends `tools.names.${infer Name}`
        ? Name
        : never
    : never;
const named = (key: NameKey) => t(`tools.names.${key}`);

/** The first rule that finds a text gives the title; where none does, the tool goes by its plain name. */
const titled =
    (fallback: NameKey, ...sources: TextRule[]) =>
    (call: TitleContext): string => {
        for (const source of sources) {
            const text = source(call);
            if (text !== undefined) return text;
        }
        return named(fallback);
    };

const textIn =
    (key: string): TextRule =>
    (call) =>
        textOf(inputOf(call)[key]);
const nonEmptyIn =
    (key: string): TextRule =>
    (call) =>
        nonEmptyText(inputOf(call)[key]);

type Row = (category: ToolCategory, title: KnownTool['title'], icon: Glyph, more?: Partial<KnownTool>) => KnownTool;

const row: Row = (category, title, icon, more) => ({ category, title, icon, minimal: true, ...more });
const card: Row = (category, title, icon, more) => ({ category, title, icon, minimal: false, ...more });

function grepTitle(call: TitleContext): string {
    const pattern = textOf(inputOf(call).pattern);
    return pattern === undefined ? 'Search Content' : `grep(pattern: ${pattern})`;
}

const task = card('task', titled('task', nonEmptyIn('description')), ICON_TASK, { minimal: rules.hasNoToolCallYet });
const plan = card('other', named('planProposal'), ICON_EXIT, { input: schemas.PlanInputSchema, isPlan: true });
const reasoning = row('other', titled('reasoning', nonEmptyIn('title')), ICON_REASONING, { hidden: true });
const toolSearch = card('other', undefined, ICON_SEARCH, { hidden: true });
const patch = card('edit', named('applyChanges'), ICON_EDIT, {
    extractSubtitle: rules.patchedFiles,
    hideDefaultError: true,
    hasOwnHeader: true,
});
const bash = row(
    'terminal',
    titled('terminal', ({ tool }) => nonEmptyText(tool.description)),
    ICON_TERMINAL,
    { extractSubtitle: textIn('command'), result: schemas.BashResultSchema, hideDefaultError: true },
);

const catalogue = {
    Task: task,
    Agent: task,
    Bash: bash,
    PowerShell: bash,
    Glob: row('search', titled('searchFiles', textIn('pattern')), ICON_SEARCH),
    Grep: row('search', grepTitle, ICON_READ),
    LS: row('read', titled('listFiles', pathIn('path')), ICON_SEARCH),
    ExitPlanMode: plan,
    exit_plan_mode: plan,
    Read: row('read', titled('readFile', pathIn('file_path'), rules.firstLocation), ICON_READ),
    read: row('read', titled('readFile', rules.firstLocation, pathIn('file_path')), ICON_READ),
    Edit: card('edit', titled('editFile', pathIn('file_path')), ICON_EDIT, {
        input: schemas.EditInputSchema,
        opensFile: true,
        isEditor: true,
    }),
    MultiEdit: card('edit', titled('editFile', rules.editedFile), ICON_EDIT, {
        input: schemas.MultiEditInputSchema,
        opensFile: true,
        isEditor: true,
    }),
    Write: card('edit', titled('writeFile', pathIn('file_path')), ICON_EDIT, {
        input: schemas.WriteInputSchema,
        opensFile: true,
        isEditor: true,
    }),
    WebFetch: row('web', titled('fetchUrl', rules.fetchedHost), ICON_WEB),
    NotebookRead: row('read', titled('readNotebook', pathIn('notebook_path')), ICON_READ),
    NotebookEdit: card('edit', titled('editNotebook', pathIn('notebook_path')), ICON_EDIT, { isEditor: true }),
    TodoWrite: card('other', named('todoList'), ICON_TODO, {
        minimal: rules.hasNoTodos,
        input: schemas.TodoInputSchema,
        result: schemas.TodoResultSchema,
        noStatus: true,
    }),
    update_plan: card('task', named('todoList'), ICON_TODO, { minimal: rules.hasNoTodos, noStatus: true }),
    WebSearch: row('search', titled('webSearch', textIn('query')), ICON_WEB),
    CodexBash: row('terminal', titled('terminal', rules.codexReadFile), ICON_TERMINAL, {
        extractSubtitle: rules.codexCommand,
        hideDefaultError: true,
    }),
    CodexReasoning: reasoning,
    GeminiReasoning: reasoning,
    think: reasoning,
    change_title: row('other', 'Change Title', ICON_EDIT, { hidden: true, noStatus: true }),
    search: row('search', named('search'), ICON_SEARCH),
    edit: card('edit', titled('editFile', rules.geminiEditedFile), ICON_EDIT),
    shell: row('terminal', named('terminal'), ICON_TERMINAL),
    execute: card(
        'terminal',
        titled('terminal', ({ tool }) => readCommandTitle(tool.input).command || undefined),
        ICON_TERMINAL,
        {
            minimal: rules.hasNoCommand,
            extractSubtitle: ({ tool }) => readCommandTitle(tool.input).description || undefined,
        },
    ),
    CodexPatch: patch,
    apply_patch: patch,
    GeminiBash: row('terminal', named('terminal'), ICON_TERMINAL, {
        extractSubtitle: (call) => stringifyToolCommand(inputOf(call).command),
        hideDefaultError: true,
    }),
    GeminiPatch: row('edit', named('applyChanges'), ICON_EDIT, {
        extractSubtitle: rules.geminiPatchedFiles,
        hideDefaultError: true,
        hasOwnHeader: true,
    }),
    CodexDiff: card('other', named('viewDiff'), ICON_EDIT, {
        extractSubtitle: rules.diffedFile,
        hideDefaultError: true,
        noStatus: true,
    }),
    GeminiDiff: card('other', named('viewDiff'), ICON_EDIT, {
        extractSubtitle: rules.geminiDiffedFile,
        hideDefaultError: true,
        noStatus: true,
    }),
    AskUserQuestion: card(
        'other',
        titled('question', (call) => nonEmptyText(firstOf(inputOf(call).questions).header)),
        ICON_QUESTION,
        { extractSubtitle: rules.askedQuestions, noStatus: true, isQuestion: true },
    ),
    request_user_input: card(
        'other',
        titled('question', (call) => textOf(rules.requestedQuestion(call).header)),
        ICON_QUESTION,
        {
            extractSubtitle: (call) => textOf(rules.requestedQuestion(call).question),
            noStatus: true,
            isQuestion: true,
        },
    ),
    SubagentHandback: row('task', undefined, ICON_TASK, { hidden: true }),
    Skill: row('other', undefined, ICON_TASK, { hidden: true }),
    ToolSearch: toolSearch,
    tool_search: toolSearch,
} satisfies Record<string, KnownTool>;
export type KnownToolName = keyof typeof catalogue;

/**
 * What the app knows of each tool, by the exact name under which agents report it. Any other tool follows the general
 * rules of the card, together with its entry in `jorviToolDisplay`. The engine has its own list of the tools that leave
 * files alone, in `sync/transcript/readingTools`.
 */
export const knownTools: ReadonlyMap<string, KnownTool> = new Map<string, KnownTool>(Object.entries(catalogue));

export function getKnownToolTitle(call: TitleContext): string | undefined {
    const title = knownTools.get(call.tool.name)?.title;
    return typeof title === 'function' ? title(call) : title;
}

/** A call of a hidden tool shows while it asks for permission: nobody could answer it otherwise. */
export const isHiddenToolCall = (tool: Pick<ToolCall, 'name' | 'permission'>): boolean =>
    knownTools.get(tool.name)?.hidden === true && !isAwaitingPermission(tool);
