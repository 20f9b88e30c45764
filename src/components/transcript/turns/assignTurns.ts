import type { Message } from '@/sync/transcript/messageTypes';
import { isInvisibleMessage, isSpokenText } from './messageVisibility';

/** Only a message that has reached the agent opens a turn. */
export function isConfirmedUserMessage(message: Message): boolean {
    return message.kind === 'user-text' && !message.pending && message.sendError === undefined;
}

/** Whether the agent has rested after this. */
export const isFinalAnswer = (message: Message): boolean => isSpokenText(message) && message.endsTurn === true;

/**
 * The turn of each message. Both lists have the newest first, and 0 is the newest turn. A user's message belongs to the
 * turn that answers it. When an agent goes on unasked, for example because a build has ended, another turn begins: either
 * its messages have a new `turn` id, or it has given its answer before.
 */
export function assignTurns(messages: readonly Message[]): number[] {
    let turn = 0;
    let lastId: string | undefined;
    let isEmpty = true;
    const begin = () => {
        lastId = undefined;
        isEmpty = true;
        return turn++;
    };
    return messages.map((message) => {
        if (isConfirmedUserMessage(message)) return begin();
        if (message.kind === 'user-text') return turn;
        const isOfOther = lastId !== undefined && message.turn !== undefined && lastId !== message.turn;
        if (isOfOther || (!isEmpty && isFinalAnswer(message))) begin();
        lastId = message.turn ?? lastId;
        isEmpty &&= isInvisibleMessage(message);
        return turn;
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
