import type { Message } from '@/sync/transcript/messageTypes';
import { isConfirmedUserMessage, isFinalAnswer, splitTurns } from './assignTurns';
import { isSpokenText } from './messageVisibility';

/** All that the agent said in each complete turn, under the id of the turn's answer. */
export function buildAgentTurnCopyTextByMessageId(
    messages: readonly Message[],
    { currentTurnComplete }: { currentTurnComplete: boolean },
): Map<string, string> {
    const copyTexts = new Map<string, string>();
    for (const turn of splitTurns(messages).slice(currentTurnComplete ? 0 : 1)) {
        const spoken = turn.filter(isSpokenText);
        const texts = spoken.map(({ text }) => text.trim()).reverse();
        if (spoken[0]?.id) copyTexts.set(spoken[0].id, texts.join('\n\n'));
    }
    return copyTexts;
}

/**
 * The messages whose texts can be copied: while the agent works, nothing since the user's last message, or since an
 * answer after which the agent has gone on unasked.
 */
export function withoutRunningTurn(
    messages: readonly Message[],
    isTurnRunning: boolean,
): { messages: readonly Message[]; currentTurnComplete: boolean } {
    const last = isTurnRunning
        ? messages.findIndex((message) => isConfirmedUserMessage(message) || isFinalAnswer(message))
        : -1;
    if (last < 0) return { messages, currentTurnComplete: !isTurnRunning };
    return { messages: messages.slice(isFinalAnswer(messages[last]!) ? last : last + 1), currentTurnComplete: true };
}
