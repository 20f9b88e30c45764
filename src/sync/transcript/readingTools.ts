/** The tools that leave the session's files as they are. */
const readingTools = new Set([
    'Read',
    'read',
    'NotebookRead',
    'LS',
    'Glob',
    'Grep',
    'search',
    'WebFetch',
    'WebSearch',
    'CodexDiff',
    'GeminiDiff',
    'CodexReasoning',
    'GeminiReasoning',
    'think',
    'TodoWrite',
    'ExitPlanMode',
    'exit_plan_mode',
    'AskUserQuestion',
    'request_user_input',
    'change_title',
    'Skill',
    'ToolSearch',
    'tool_search',
]);

/** Whether the tool may have changed files. This is assumed of every unknown tool. */
export const isMutableTool = (name: string): boolean => !readingTools.has(name);
