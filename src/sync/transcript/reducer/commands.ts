import { type Fold, touch } from './entries';
import type { ReducerMessage } from './state';

const TYPED = /^\s*\/([A-Za-z][\w:-]*)(?=\s|$)/;
const WRITTEN_BACK = /^\s*<command-(?:name|message)>/;
const NAME = /<command-name>\s*\/?([^<\s]+)/;

function commandOf(text: string): string | undefined {
    return (WRITTEN_BACK.test(text) ? NAME : TYPED).exec(text)?.[1];
}

/**
 * Claude writes a slash command back into the transcript when it comes to it, which may be at the end of a long turn.
 * Until then the user's own message is the only sign of it. Call it with each new message of the user.
 */
export function noteCommand(fold: Fold, entry: ReducerMessage): void {
    const command = commandOf(entry.text ?? '');
    if (command === undefined) return;
    const { told, waiting } = fold.state.commands;
    const unrepeated = waiting.get(command) ?? [];
    if (entry.localId) {
        // Pages come newest first.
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
