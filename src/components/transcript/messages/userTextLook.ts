import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { isKnownCommand } from '@/sync/suggestions/suggestionCommands';
import type { UserTextMessage } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';
import {
    isMadeOfElements,
    isUserSlashCommandEcho,
    leadingSlashCommand,
    parseLocalCommandMessage,
} from './localCommands';

interface UserTextLook {
    /** The Markdown in the bubble. Null for no bubble. */
    bubble: string | null;
    /** What a command printed. It stands outside of the bubble, because nobody said it. */
    output?: string;
    /** Stands below the bubble. */
    note: { kind: 'goal' } | { kind: 'command'; label: string } | null;
    copyText: string;
}

/** A path, a route or a fraction may look like a command. It counts as text, since the agent knows no such command. */
function isCommand(text: string, metadata: Metadata | null): boolean {
    const name = leadingSlashCommand(text);
    return name === null ? isMadeOfElements(text) : isKnownCommand(metadata, name);
}

/**
 * Claude repeats a command in the transcript when it begins to work on it. From then on the user's own message would
 * show the command a second time.
 */
function isEchoed({ text, localId, isRepeated }: UserTextMessage, metadata: Metadata | null): boolean {
    if (!isRepeated || (metadata?.flavor ?? 'claude') !== 'claude' || isKezMetadata(metadata)) return false;
    return isCommand(text, metadata) && isUserSlashCommandEcho(text, localId !== null);
}

const plain = (text: string): UserTextLook => ({ bubble: /\S/.test(text) ? text : null, note: null, copyText: text });

/**
 * How a user's message looks. Null if it does not show: if it is the harness's own bookkeeping, or the harness has
 * repeated it. A message that still waits for the relay, or never reached it, cannot have been repeated.
 */
export function resolveUserTextLook(
    message: UserTextMessage,
    metadata: Metadata | null,
    isLate = false,
): UserTextLook | null {
    if (!isLate && message.sendError === undefined && isEchoed(message, metadata)) return null;
    const text = message.displayText || message.text;
    if (!isCommand(text, metadata)) return plain(text);
    const parsed = parseLocalCommandMessage(text);
    switch (parsed.kind) {
        case 'caveat':
        case 'goal-confirmation':
            return message.sendError === undefined ? null : plain(text);
        case 'goal-run':
            return { bubble: parsed.goal, note: { kind: 'goal' }, copyText: parsed.goal };
        case 'command-run': {
            const label = `/${parsed.commandName}`;
            const copyText = parsed.args ? `${label} ${parsed.args}` : label;
            return { bubble: parsed.args ?? null, note: { kind: 'command', label }, copyText };
        }
        case 'shell-run': {
            const label = `!${parsed.command}`;
            return { bubble: null, note: { kind: 'command', label }, copyText: label };
        }
        case 'output':
            if (message.sendError !== undefined) return plain(text);
            // A command may have printed nothing.
            return parsed.text ? { bubble: null, output: parsed.text, note: null, copyText: parsed.text } : null;
        case 'text':
            return plain(parsed.text);
    }
}
