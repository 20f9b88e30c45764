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

/** Of a path with a blank only the folder that everybody has on Windows: an agent may name another one as it likes. */
const SHELL = /^(?:[a-z]:\\Program Files\\)?(?:\S*[\\/])?(?:(?:ba|da|z|k|fi)?sh|pwsh|powershell|cmd)(?:\.exe)?$/i;
const RUNS_NEXT_WORD = /^(?:-l?c|-[Cc]ommand|\/[Cc])$/;
const hasBlank = (word: string) => /\s/.test(word);

/** Whether these words call a shell that runs the next one as its script. */
const isShellCall = ([shell = '', ...options]: string[]) =>
    SHELL.test(shell) &&
    /^[-/]/.test(options[0] ?? '') &&
    RUNS_NEXT_WORD.test(options.at(-1) ?? '') &&
    !options.some(hasBlank);

/** Whether the line of a command says each of its words, and where each ends. */
function isToldBy(line: string, command: unknown): boolean {
    if (!Array.isArray(command)) return true;
    if (!command.every((word) => typeof word === 'string')) return false;
    const words = command.map((word) => word.trim());
    return (
        words.at(-1) === line ||
        (words.join(' ') === line && (isShellCall(command.slice(0, -1)) || !command.some(hasBlank)))
    );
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
