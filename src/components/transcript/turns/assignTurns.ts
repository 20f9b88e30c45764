import type { Message } from '@/sync/transcript/messageTypes';

/** Only a message that has reached the agent opens a turn. */
export function isConfirmedUserMessage(message: Message): boolean {
    return message.kind === 'user-text' && !message.pending && message.sendError === undefined;
}

/**
 * The turn of each message. Both lists have the newest first, and 0 is the newest turn. A user's message belongs to the
 * turn that answers it. When an agent goes on unasked, its messages have a new `turn` id, and this begins another turn.
 */
export function assignTurns(messages: readonly Message[]): number[] {
    let turn = 0;
    let lastId: string | undefined;
    return messages.map((message) => {
        if (message.kind !== 'user-text' && message.turn !== undefined) {
            if (lastId !== undefined && lastId !== message.turn) turn += 1;
            lastId = message.turn;
        }
        if (!isConfirmedUserMessage(message)) return turn;
        lastId = undefined;
        return turn++;
    });
}

/** The messages of each turn, everything newest first. */
export function splitTurns(messages: readonly Message[]): Message[][] {
    const turns: Message[][] = [];
    assignTurns(messages).forEach((turn, position) => {
        turns[turn] ??= [];
        turns[turn].push(messages[position]!);
    });
    return turns;
}
