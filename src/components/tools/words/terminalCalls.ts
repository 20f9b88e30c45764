import type { ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { fieldsOf } from '@/utils/values/fields';
import { listOf, nonEmptyText, textOf, trimmedText } from './inputValues';
import { isTerminalToolName } from './toolCategories';

type Call = Pick<ToolCall, 'name' | 'input'>;

const CWD_OPENING = '[current working directory ';

/** Some agents tell of a command only by a title: "make check [current working directory /repo] (Run checks)". */
export function readCommandTitle(input: unknown): { command: string; cwd: string; description: string } {
    const title = textOf(fieldsOf(fieldsOf(input).toolCall).title) ?? '';
    const cut = title.indexOf(' [');
    const cwdStart = title.indexOf(CWD_OPENING);
    const cwdEnd = cwdStart < 0 ? -1 : title.indexOf(']', cwdStart);
    const noteStart = title.endsWith(')') ? title.indexOf('(', title.slice(0, -1).lastIndexOf(')') + 1) : -1;
    return {
        command: cut > 0 ? title.slice(0, cut) : title,
        cwd: cwdEnd < 0 ? '' : title.slice(cwdStart + CWD_OPENING.length, cwdEnd),
        description: noteStart < 0 ? '' : title.slice(noteStart + 1, -1),
    };
}

export function getTerminalToolCommand({ name, input }: Call): string | undefined {
    if (!isTerminalToolName(name)) return undefined;
    const fields = fieldsOf(input);
    const parsed = listOf(fields.parsed_cmd).flatMap((step) => trimmedText(fieldsOf(step).cmd) ?? []);
    if (parsed.length === 1) return parsed[0];
    // Whoever allows a chain of commands allows all of it, so the first step must not stand for the whole.
    const whole = stringifyToolCommand(fields.command ?? fields.cmd);
    return whole ?? parsed[0] ?? trimmedText(readCommandTitle(input).command);
}

/** A call that steers a shell which runs already. */
export interface ShellControl {
    label: string;
    /** What is typed into the shell. */
    chars?: string;
}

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
            return { label: `Sending input to shell${shellSuffix(fields)}`, chars };
        }
        default:
            return undefined;
    }
}
