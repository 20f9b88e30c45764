import { withoutTerminalCodes } from '@/utils/strings/withoutTerminalCodes';

/**
 * What a user's text is. Harnesses write commands and their output back into the transcript, wrapped in elements such
 * as `<command-name>`.
 */
export type LocalCommandMessage =
    | { kind: 'caveat' }
    | { kind: 'goal-confirmation'; goal: string }
    | { kind: 'goal-run'; goal: string }
    | { kind: 'command-run'; commandName: string; args?: string }
    | { kind: 'shell-run'; command: string }
    | { kind: 'output'; text: string }
    | { kind: 'text'; text: string };

const SLASH_COMMAND = /(?:^|\s)\/([A-Za-z][\w:-]*)(?=\s|$)/;
const COMMAND_NAME = /<command-name>([^<]+)<\/command-name>/;
const HARNESS_ELEMENT =
    /^\s*<(?:command-(?:name|message|args)|local-command-(?:caveat|stdout|stderr)|bash-(?:input|stdout))>/;
const GOAL_SET = /^goal set:/i;

/** The element's content, or null if the text is not just this element. */
function wrappedIn(name: string, text: string): string | null {
    const [opening, closing] = [`<${name}>`, `</${name}>`];
    return text.startsWith(opening) && text.endsWith(closing) ? text.slice(opening.length, -closing.length) : null;
}

/**
 * Takes the elements of this name out of the text. A regular expression would search to the end of the text once for
 * every tag that is never closed.
 */
function takeElements(name: string, text: string): { contents: string[]; rest: string } {
    const [opening, closing] = [`<${name}>`, `</${name}>`];
    const contents: string[] = [];
    let rest = '';
    for (let from = 0; ; ) {
        const start = text.indexOf(opening, from);
        const end = start < 0 ? -1 : text.indexOf(closing, start);
        if (end < 0) return { contents, rest: rest + text.slice(from) };
        contents.push(text.slice(start + opening.length, end));
        rest += text.slice(from, start);
        from = end + closing.length;
    }
}

function run(commandName: string, args: string): LocalCommandMessage {
    if (args === '') return { kind: 'command-run', commandName };
    return commandName.toLowerCase() === 'goal'
        ? { kind: 'goal-run', goal: args }
        : { kind: 'command-run', commandName, args };
}

const ESCAPES: Record<string, string> = {
    '&amp;': '&',
    '&lt;': '<',
    '&gt;': '>',
    '&quot;': '"',
    '&apos;': "'",
    '&#39;': "'",
};
const ESCAPE = new RegExp(Object.keys(ESCAPES).join('|'), 'g');
const UNESCAPED = /[<>]|&(?!(?:amp|lt|gt|quot|apos|#39);)/;

/**
 * What stands in an element of the shell, as it was typed or printed. Older versions of the harness escape nothing, which
 * shows by the first sign that would have been.
 */
function withoutEscapes(content: string): string {
    return UNESCAPED.test(content) ? content : content.replace(ESCAPE, (name) => ESCAPES[name]!);
}

function readOutput(output: string): LocalCommandMessage {
    if (output === '(no content)') return { kind: 'output', text: '' };
    const goal = GOAL_SET.test(output) ? output.replace(GOAL_SET, '').trim() : '';
    return goal ? { kind: 'goal-confirmation', goal } : { kind: 'output', text: output };
}

/** What a command in the agent's own terminal printed: its output, and then its errors. */
function readShellOutput(text: string): LocalCommandMessage | null {
    const seam = text.lastIndexOf('<bash-stderr>');
    const stdout = wrappedIn('bash-stdout', text.slice(0, seam < 0 ? undefined : seam).trimEnd());
    const stderr = seam < 0 ? '' : wrappedIn('bash-stderr', text.slice(seam));
    if (stdout === null || stderr === null) return null;
    return { kind: 'output', text: `${withoutEscapes(stdout).trim()}\n${withoutEscapes(stderr).trim()}`.trim() };
}

/** The command may stand at the start of the text or in its middle. All other words are its arguments. */
function readSlashCommand(text: string): LocalCommandMessage | null {
    const found = SLASH_COMMAND.exec(text);
    if (!found) return null;
    const [before, after] = [text.slice(0, found.index), text.slice(found.index + found[0].length)];
    return run(found[1]!, `${before.trim()} ${after.trim()}`.trim());
}

function readCommandElements(text: string): LocalCommandMessage | null {
    const name = COMMAND_NAME.exec(text)?.[1];
    if (name === undefined) return null;
    const rest = ['command-message', 'command-name', 'command-args']
        .reduce((left, element) => takeElements(element, left).rest, text)
        .trim();
    if (rest) return { kind: 'text', text: rest };
    return run(name.trim().replace(/^\//, ''), takeElements('command-args', text).contents[0]?.trim() ?? '');
}

export function parseLocalCommandMessage(text: string): LocalCommandMessage {
    const trimmed = text.trim();
    if (wrappedIn('local-command-caveat', trimmed) !== null) return { kind: 'caveat' };
    const output = wrappedIn('local-command-stdout', trimmed);
    if (output !== null) return readOutput(withoutTerminalCodes(output).trim());
    const error = wrappedIn('local-command-stderr', trimmed);
    if (error !== null) return { kind: 'output', text: withoutTerminalCodes(error).trim() };
    const shellCommand = wrappedIn('bash-input', trimmed)?.trim();
    if (shellCommand) return { kind: 'shell-run', command: withoutEscapes(shellCommand) };
    return (
        readShellOutput(withoutTerminalCodes(trimmed)) ??
        readCommandElements(text) ??
        readSlashCommand(trimmed) ?? { kind: 'text', text }
    );
}

/** Whether a message that was sent from an app holds a slash command. */
export function isUserSlashCommandEcho(text: string, hasLocalId: boolean): boolean {
    if (!hasLocalId || !SLASH_COMMAND.test(text)) return false;
    const { kind } = parseLocalCommandMessage(text);
    return kind === 'command-run' || kind === 'goal-run';
}

/** The name of the command that a text seems to begin with. A path such as "/tmp" looks like one too. */
export function leadingSlashCommand(text: string): string | null {
    const found = SLASH_COMMAND.exec(text.trimStart());
    return found?.index === 0 ? found[1]! : null;
}

/** Whether a harness wrote the text. */
export function isMadeOfElements(text: string): boolean {
    return HARNESS_ELEMENT.test(text);
}
