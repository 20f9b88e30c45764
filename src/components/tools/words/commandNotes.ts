import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { fieldsOf } from '@/utils/values/fields';
import { filledMembers } from './filledMembers';
import { getTerminalToolCommand } from './terminalCalls';

/**
 * Members that are left out, because they are shown elsewhere or only matter to programs: the steps of the command, its
 * folder, purpose and time limit.
 */
const TOLD = new Set([
    ...['parsed_cmd', 'title', 'cwd', 'workdir', 'description'],
    ...['timeout', 'timeout_ms', 'yield_time_ms', 'max_output_tokens'],
    ...['id', 'call_id', 'turn_id', 'toolCallId', 'kind', 'status'],
]);

/** The name of a member, as words. */
function wordsOf(name: string): string {
    const words = name.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/[-_\s]+/g, ' ');
    return words.charAt(0).toUpperCase() + words.slice(1).toLowerCase();
}

/** Whether the line of a command says each of its words, and where each ends. */
function isToldBy(line: string, command: unknown): boolean {
    if (!Array.isArray(command)) return true;
    if (!command.every((word) => typeof word === 'string')) return false;
    // A shell's script is one word.
    return command.at(-1)?.trim() === line || (command.join(' ') === line && !command.some((word) => /\s/.test(word)));
}

/**
 * What a call says besides its command, one line for each member: for example, that the command leaves its sandbox, and
 * why.
 */
export function getCommandNotes(call: Parameters<typeof getTerminalToolCommand>[0]): string {
    const shown = `\n${getTerminalToolCommand(call)}\n`;
    const tell = (input: object): string[] =>
        Object.entries(filledMembers(input)).flatMap(([name, value]) => {
            const line = /^(command|cmd)$/.test(name) ? stringifyToolCommand(value) : undefined;
            const isShown = line !== undefined && shown.includes(`\n${line}\n`) && isToldBy(line, value);
            if (isShown || TOLD.has(name)) return [];
            if (typeof value === 'object' && !Array.isArray(value)) return tell(fieldsOf(value));
            if (value === true) return wordsOf(name);
            return `${wordsOf(name)}: ${typeof value === 'string' ? value : JSON.stringify(value)}`;
        });
    return tell(fieldsOf(call.input)).join('\n');
}
