import { type Fold, touch } from './entries';
import type { ReducerMessage } from './state';
import type { TracedMessage } from './tracer';

const TYPED = /^\s*\/([A-Za-z][\w:-]*)(?=\s|$)/;
const WRITTEN_BACK = /^\s*<command-(?:name|message)>/;
const NAME = /<command-name>\s*\/?([^<\s]+)/;
const ARGUMENTS = /<command-args>([\s\S]*)<\/command-args>/;

/** The command with its arguments, however the text wraps them. */
function commandOf(text: string): string | undefined {
    const isWrittenBack = WRITTEN_BACK.test(text);
    const found = (isWrittenBack ? NAME : TYPED).exec(text);
    if (!found) return undefined;
    const rest = isWrittenBack ? (ARGUMENTS.exec(text)?.[1] ?? '') : text.slice(found[0].length);
    return `${found[1]} ${rest.trim()}`;
}

/** Call this with each new message of the user. */
export function noteCommand({ state }: Fold, entry: ReducerMessage, { mayRepeat }: TracedMessage): void {
    const text = entry.text ?? '';
    // A message that comes back word for word only shows that Claude has it, not that the command runs.
    const command = mayRepeat && !WRITTEN_BACK.test(text) ? undefined : commandOf(text);
    if (command === undefined) return;
    const others = state.commands.get(command);
    if (others) others.push(entry);
    else state.commands.set(command, [entry]);
}

/**
 * Claude writes a slash command into the transcript itself when it runs the command, which may be after a long turn.
 * Until then only the user's own message shows the command; after that, this message is marked as repeated. Each of
 * Claude's copies stands for one message, the last one before it: so pages may arrive newest first.
 */
export function markRepeatedCommands(fold: Fold): void {
    const { messages, commands } = fold.state;
    if (commands.size === 0) return;
    const changed = new Set<string | undefined>();
    for (const id of fold.changed) {
        const { role, text } = messages.get(id) ?? {};
        if (role === 'user' && text !== undefined) changed.add(commandOf(text));
    }
    for (const command of changed) {
        const waiting: ReducerMessage[] = [];
        const repeated = new Set<ReducerMessage>();
        const told = (command === undefined ? undefined : commands.get(command)) ?? [];
        for (const entry of told.sort((left, right) => left.order - right.order)) {
            const last = entry.localId ? undefined : waiting.pop();
            if (last) repeated.add(last);
            const hasArrived = messages.has(entry.id) && !entry.isUnsent && entry.sendError === undefined;
            if (entry.localId && hasArrived) waiting.push(entry);
        }
        for (const entry of told) {
            if (repeated.has(entry) === (entry.isRepeated ?? false)) continue;
            entry.isRepeated = repeated.has(entry);
            touch(fold, entry);
        }
    }
}
