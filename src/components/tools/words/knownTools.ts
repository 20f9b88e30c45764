import type { ZodType } from 'zod';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { type ToolFlags, toolFlags } from '@/sync/transcript/toolFlags';
import { t } from '@/text/t';
import { firstOf, nonEmptyText, textOf } from './inputValues';
import { isAwaitingPermission } from './isAwaitingPermission';
import { readCommandTitle } from './terminalCalls';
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

interface ToolLook {
    title?: string | ((context: TitleContext) => string);
    icon: Glyph;
    /** Calls take one line in place of a card. */
    minimal?: boolean | MinimalRule;
    input?: ZodType;
    result?: ZodType;
    extractSubtitle?: TextRule;
    extractStatus?: TextRule;
}

type KnownTool = ToolLook & ToolFlags;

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

const row = (title: ToolLook['title'], icon: Glyph, more?: Partial<ToolLook>): ToolLook => ({
    title,
    icon,
    minimal: true,
    ...more,
});
const card = (title: ToolLook['title'], icon: Glyph, more?: Partial<ToolLook>): ToolLook => ({
    title,
    icon,
    minimal: false,
    ...more,
});

function grepTitle(call: TitleContext): string {
    const pattern = textOf(inputOf(call).pattern);
    return pattern === undefined ? 'Search Content' : `grep(pattern: ${pattern})`;
}

const task = card(titled('task', nonEmptyIn('description')), ICON_TASK, { minimal: rules.hasNoToolCallYet });
const plan = card(named('planProposal'), ICON_EXIT, { input: schemas.PlanInputSchema });
const reasoning = row(titled('reasoning', nonEmptyIn('title')), ICON_REASONING);
const patch = card(named('applyChanges'), ICON_EDIT, { extractSubtitle: rules.patchedFiles });

const bash = row(
    titled('terminal', ({ tool }) => nonEmptyText(tool.description)),
    ICON_TERMINAL,
    { extractSubtitle: textIn('command'), result: schemas.BashResultSchema },
);

const looks: Record<string, ToolLook> = {
    Task: task,
    Agent: task,
    Bash: bash,
    PowerShell: bash,
    Glob: row(titled('searchFiles', textIn('pattern')), ICON_SEARCH),
    Grep: row(grepTitle, ICON_READ),
    LS: row(titled('listFiles', pathIn('path')), ICON_SEARCH),
    ExitPlanMode: plan,
    exit_plan_mode: plan,
    Read: row(titled('readFile', pathIn('file_path'), rules.firstLocation), ICON_READ),
    read: row(titled('readFile', rules.firstLocation, pathIn('file_path')), ICON_READ),
    Edit: card(titled('editFile', pathIn('file_path')), ICON_EDIT, { input: schemas.EditInputSchema }),
    MultiEdit: card(titled('editFile', rules.editedFile(2)), ICON_EDIT, {
        extractStatus: rules.editedFile(1),
        input: schemas.MultiEditInputSchema,
    }),
    Write: card(titled('writeFile', pathIn('file_path')), ICON_EDIT, { input: schemas.WriteInputSchema }),
    WebFetch: row(titled('fetchUrl', rules.fetchedHost), ICON_WEB),
    NotebookRead: row(titled('readNotebook', pathIn('notebook_path')), ICON_READ),
    NotebookEdit: card(titled('editNotebook', pathIn('notebook_path')), ICON_EDIT),
    TodoWrite: card(named('todoList'), ICON_TODO, {
        minimal: rules.hasNoTodos,
        input: schemas.TodoInputSchema,
        result: schemas.TodoResultSchema,
    }),
    WebSearch: row(titled('webSearch', textIn('query')), ICON_WEB),
    CodexBash: row(titled('terminal', rules.codexReadFile), ICON_TERMINAL, { extractSubtitle: rules.codexCommand }),
    CodexReasoning: reasoning,
    GeminiReasoning: reasoning,
    think: reasoning,
    change_title: row('Change Title', ICON_EDIT),
    search: row(named('search'), ICON_SEARCH),
    edit: card(titled('editFile', rules.geminiEditedFile), ICON_EDIT),
    shell: row(named('terminal'), ICON_TERMINAL),
    execute: card(
        titled('terminal', ({ tool }) => readCommandTitle(tool.input).command || undefined),
        ICON_TERMINAL,
        {
            minimal: rules.hasNoCommand,
            extractSubtitle: ({ tool }) => readCommandTitle(tool.input).description || undefined,
        },
    ),
    CodexPatch: patch,
    apply_patch: patch,
    GeminiBash: row(named('terminal'), ICON_TERMINAL, {
        extractSubtitle: (call) => stringifyToolCommand(inputOf(call).command),
    }),
    GeminiPatch: row(named('applyChanges'), ICON_EDIT, { extractSubtitle: rules.geminiPatchedFiles }),
    CodexDiff: card(named('viewDiff'), ICON_EDIT, { extractSubtitle: rules.diffedFile }),
    GeminiDiff: card(named('viewDiff'), ICON_EDIT, { extractSubtitle: rules.geminiDiffedFile }),
    AskUserQuestion: card(
        titled('question', (call) => nonEmptyText(firstOf(inputOf(call).questions).header)),
        ICON_QUESTION,
        { extractSubtitle: rules.askedQuestions },
    ),
    request_user_input: card(
        titled('question', (call) => textOf(rules.requestedQuestion(call).header)),
        ICON_QUESTION,
        { extractSubtitle: (call) => textOf(rules.requestedQuestion(call).question) },
    ),
    Skill: row(undefined, ICON_TASK),
    ToolSearch: card(undefined, ICON_SEARCH),
    tool_search: card(undefined, ICON_SEARCH),
};

/** How the calls of each tool look, by its exact name. Any other tool goes by the general rules of the card. */
export const knownTools: ReadonlyMap<string, KnownTool> = new Map(
    Object.entries(looks).map(([name, look]) => [name, { ...look, ...toolFlags.get(name) }]),
);

export function getKnownToolTitle(call: TitleContext): string | undefined {
    const title = knownTools.get(call.tool.name)?.title;
    return typeof title === 'function' ? title(call) : title;
}

/** A call of a hidden tool shows while it asks for permission: nobody could answer it otherwise. */
export const isHiddenToolCall = (tool: Pick<ToolCall, 'name' | 'permission'>): boolean =>
    knownTools.get(tool.name)?.hidden === true && !isAwaitingPermission(tool);
