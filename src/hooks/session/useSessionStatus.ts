import { useState } from 'react';
import type { Session } from '@/sync/records';
import {
    describeSessionState,
    resolveSessionState,
    type SessionState,
    type SessionStatus,
} from '@/sync/sessions/sessionState';
import { vibingMessages } from '@/sync/sessions/vibingMessages';
import { useAgingText } from '../useAgingText';

function drawWorkingWord(): string {
    return vibingMessages[Math.floor(Math.random() * vibingMessages.length)] ?? '';
}

/**
 * A random word for an agent at work. It only changes with the session's state, so that the agent's work shows one word
 * from beginning to end.
 */
export function useWorkingWord(state: SessionState): string {
    const [spell, setSpell] = useState(() => ({ state, word: drawWorkingWord() }));
    if (spell.state !== state) setSpell({ state, word: drawWorkingWord() });
    return spell.word;
}

export function useSessionStatus(session: Session): SessionStatus {
    const { agentState, thinking, presence, activeAt } = session;
    const state = resolveSessionState({ agentState, thinking, isOnline: presence === 'online' });
    const word = useWorkingWord(state);
    const statusText = useAgingText(() => describeSessionState(state, activeAt, word).statusText);
    return { ...describeSessionState(state, activeAt, word), statusText };
}
