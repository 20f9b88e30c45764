/** How calls of a tool are treated, whatever they look like. A flag that is not set counts as false. */
export interface ToolFlags {
    /** A result may have changed files in the session's working copy. */
    isMutable?: true;
    /** Calls are never drawn. */
    hidden?: true;
    /** No sign of activity while a call runs. */
    noStatus?: true;
    /** The tool's own view tells of its errors. */
    hideDefaultError?: true;
}

const plain: ToolFlags = {};
const mutable: ToolFlags = { isMutable: true };
const hidden: ToolFlags = { hidden: true };
const noStatus: ToolFlags = { noStatus: true };
const mutableWithOwnErrors: ToolFlags = { isMutable: true, hideDefaultError: true };
const diffView: ToolFlags = { hideDefaultError: true, noStatus: true };

/** Every tool that the app knows, by the name under which agents report it. */
export const toolFlags: ReadonlyMap<string, ToolFlags> = new Map([
    ['Task', mutable],
    ['Agent', mutable],
    ['Bash', mutableWithOwnErrors],
    ['PowerShell', mutableWithOwnErrors],
    ['Glob', plain],
    ['Grep', plain],
    ['LS', plain],
    ['ExitPlanMode', plain],
    ['exit_plan_mode', plain],
    ['Read', plain],
    ['read', plain],
    ['Edit', mutable],
    ['MultiEdit', mutable],
    ['Write', mutable],
    ['WebFetch', plain],
    ['NotebookRead', plain],
    ['NotebookEdit', mutable],
    ['TodoWrite', noStatus],
    ['WebSearch', plain],
    ['CodexBash', mutableWithOwnErrors],
    ['CodexReasoning', hidden],
    ['GeminiReasoning', hidden],
    ['think', hidden],
    ['change_title', { hidden: true, noStatus: true }],
    ['search', plain],
    ['edit', mutable],
    ['shell', mutable],
    ['execute', mutable],
    ['CodexPatch', mutableWithOwnErrors],
    ['apply_patch', mutableWithOwnErrors],
    ['GeminiBash', mutableWithOwnErrors],
    ['GeminiPatch', mutableWithOwnErrors],
    ['CodexDiff', diffView],
    ['GeminiDiff', diffView],
    ['AskUserQuestion', noStatus],
    ['request_user_input', noStatus],
    ['Skill', hidden],
    ['ToolSearch', hidden],
    ['tool_search', hidden],
]);

/** Whether a result of the tool may have changed files. Of a tool that nobody knows, that is assumed. */
export function isMutableTool(name: string): boolean {
    const flags = toolFlags.get(name);
    return flags === undefined || flags.isMutable === true;
}
