import type { ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { fieldsOf } from '@/utils/values/fields';
import { readCommandTitle } from './commandTitle';
import { listOf, nonEmptyText, trimmedText } from './inputValues';
import { isAwaitingPermission } from './isAwaitingPermission';
import { isTerminalToolName } from './toolCategories';

type Call = Pick<ToolCall, 'name' | 'input'> & Partial<Pick<ToolCall, 'permission'>>;

export function getTerminalToolCommand(call: Call): string | undefined {
    if (!isTerminalToolName(call.name)) return undefined;
    const fields = fieldsOf(call.input);
    const given = [fields.command, fields.cmd, readCommandTitle(fields).command].flatMap(
        (command) => stringifyToolCommand(command) ?? [],
    );
    // Codex also splits a command into steps. They are quicker to read, but are not what runs.
    const steps = call.name === 'CodexBash' ? listOf(fields.parsed_cmd) : [];
    const parsed = steps.flatMap((step) => trimmedText(fieldsOf(step).cmd) ?? []);
    // Nobody can tell which of several commands the computer will run, so the person who decides sees them all.
    if (isAwaitingPermission(call)) return [...new Set(given.length > 0 ? given : parsed)].join('\n') || undefined;
    return parsed.length === 1 ? parsed[0] : (given[0] ?? parsed[0]);
}

/** A call that steers a shell which runs already. */
export interface ShellControl {
    label: string;
    /** What is typed into the shell. */
    chars?: string;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is made visible
const KEYS = /[\0-\u0008\u000B-\u001F\u007F]/g;

/** Keys without a letter, as terminals write them: "^C" interrupts. */
const nameKey = (key: string) => `^${String.fromCharCode(key.charCodeAt(0) ^ 64)}`;

function shellSuffix(fields: Record<string, unknown>): string {
    const id = fields.session_id ?? fields.bash_id ?? fields.task_id;
    if (typeof id === 'string' || typeof id === 'number') return ` (${id})`;
    const ids = listOf(fields.task_ids).filter((each) => typeof each === 'string');
    return ids.length > 0 ? ` (${ids.join(', ')})` : '';
}

export function getShellControl({ name, input }: Call): ShellControl | undefined {
    const fields = fieldsOf(input);
    switch (name) {
        case 'kill_session':
        case 'BashStop':
        case 'kill_command_or_subagent':
            return { label: `Stopping shell${shellSuffix(fields)}` };
        case 'BashOutput':
        case 'get_command_or_subagent_output':
            return { label: `Reading shell output${shellSuffix(fields)}` };
        case 'write_stdin':
        case 'BashInput':
        case 'send_command_input': {
            const chars = nonEmptyText(name === 'write_stdin' ? fields.chars : fields.input);
            if (!chars) return { label: `Waiting for shell output${shellSuffix(fields)}` };
            return { label: `Sending input to shell${shellSuffix(fields)}`, chars: chars.replace(KEYS, nameKey) };
        }
        default:
            return undefined;
    }
}
