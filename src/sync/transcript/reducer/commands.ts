import { type Fold, touch } from './entries';
import type { ReducerMessage } from './state';

const TYPED = /^\s*\/([A-Za-z][\w:-]*)(?=\s|$)/;
const WRITTEN_BACK = /^\s*<command-(?:name|message)>/;
const NAME = /<command-name>\s*\/?([^<\s]+)/;

function commandOf(text: string): string | undefined {
    return (WRITTEN_BACK.test(text) ? NAME : TYPED).exec(text)?.[1];
}

/**
 * Claude writes a slash command into the transcript itself when it runs the command, which may be after a long turn.
 * Until then only the user's own message shows the command; after that, this message is marked as repeated. Call this
 * with each new message of the user.
 */
export function noteCommand(fold: Fold, entry: ReducerMessage): void {
    const command = commandOf(entry.text ?? '');
    if (command === undefined) return;
    const { told, waiting } = fold.state.commands;
    const unrepeated = waiting.get(command) ?? [];
    if (entry.localId) {
        // Pages arrive newest first, so Claude's copy may be known before the user's own message.
        if ((told.get(command) ?? -1) > entry.order) entry.isRepeated = true;
        else waiting.set(command, [...unrepeated, entry]);
        return;
    }
    told.set(command, Math.max(told.get(command) ?? -1, entry.order));
    for (const message of unrepeated) {
        if (message.order > entry.order) continue;
        message.isRepeated = true;
        touch(fold, message);
    }
    waiting.set(
        command,
        unrepeated.filter(({ isRepeated }) => !isRepeated),
    );
}
