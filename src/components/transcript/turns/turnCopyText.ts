import type { Message } from '@/sync/transcript/messageTypes';
import { isConfirmedUserMessage, splitTurns } from './assignTurns';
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

/** The messages whose texts can be copied: while the agent works, nothing since the user's last message. */
export function withoutRunningTurn(
    messages: readonly Message[],
    isTurnRunning: boolean,
): { messages: readonly Message[]; currentTurnComplete: boolean } {
    const opening = isTurnRunning ? messages.findIndex(isConfirmedUserMessage) : -1;
    if (opening < 0) return { messages, currentTurnComplete: !isTurnRunning };
    return { messages: messages.slice(opening + 1), currentTurnComplete: true };
}
