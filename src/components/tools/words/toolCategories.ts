import { jorviToolDisplay, type ToolCategory } from './jorviToolDisplay';

const NAMES: Record<Exclude<ToolCategory, 'other'>, string[]> = {
    terminal: [
        'Bash',
        'PowerShell',
        'CodexBash',
        'GeminiBash',
        'shell',
        'shell_command',
        'run_shell_command',
        'execute',
        'exec_command',
        'run_terminal_command',
        'write_stdin',
    ],
    edit: [
        'Edit',
        'MultiEdit',
        'Write',
        'CodexPatch',
        'GeminiPatch',
        'edit',
        'NotebookEdit',
        'apply_patch',
        'search_replace',
    ],
    read: [
        'Read',
        'read',
        'NotebookRead',
        'LS',
        'read_file',
        'read_agent_history',
        'view_image',
        'get_provider_usage',
        'get_goal',
        'agent_info',
    ],
    search: [
        'Grep',
        'Glob',
        'grep',
        'search',
        'WebSearch',
        'list_dir',
        'list_agents',
        'list_projects',
        'list_workspaces',
        'list_workspace_sessions',
        'TaskList',
    ],
    web: ['WebFetch'],
    task: [
        'Task',
        'Agent',
        'TaskCreate',
        'TaskOutput',
        'TaskStop',
        'TaskUpdate',
        'Workflow',
        'archive_workspace',
        'create_goal',
        'create_workspace',
        'delegate_to_workspace',
        'followup_task',
        'interrupt_agent',
        'schedule_message',
        'send_message',
        'agent_me',
        'agent_send',
        'spawn_agent',
        'stop_workflow',
        'update_goal',
        'update_plan',
        'wait_agent',
        'wait_for_workflow',
        'workflow',
        'workflow_status',
    ],
};

const categories = new Map(
    Object.entries(NAMES).flatMap(([category, names]) => names.map((name) => [name, category as ToolCategory])),
);

const HEADERLESS = new Set(['CodexPatch', 'GeminiPatch', 'apply_patch', 'file']);

export const getToolSummaryCategory = (name: string): ToolCategory =>
    jorviToolDisplay.get(name)?.category ?? categories.get(name) ?? 'other';

export const isTerminalToolName = (name: string): boolean => getToolSummaryCategory(name) === 'terminal';

export const isInteractiveQuestionToolName = (name: string): boolean =>
    name === 'AskUserQuestion' || name === 'request_user_input';

export const isPlanToolName = (name: string): boolean => name === 'ExitPlanMode' || name === 'exit_plan_mode';

/** A tool that a tool server offers. */
export const isMCPToolName = (name: string): boolean => name.startsWith('mcp__');

/** Not where the view names its files itself. */
export const shouldRenderToolCardHeader = (name: string): boolean => !HEADERLESS.has(name);
