import { useState } from 'react';
import { describeSessionState, resolveSessionState, type SessionStatus } from '@/sync/sessionUtils';
import { vibingMessages } from '@/sync/vibingMessages';
import type { Session } from '@/wire/storageTypes';

function drawWorkingWord(): string {
    return vibingMessages[Math.floor(Math.random() * vibingMessages.length)] ?? '';
}

/** A new word is drawn when the state changes, so that each spell of work shows a single one. */
export function useSessionStatus(session: Session): SessionStatus {
    const { agentState, thinking, presence, activeAt } = session;
    const state = resolveSessionState({ agentState, thinking, isOnline: presence === 'online' });
    const [spell, setSpell] = useState(() => ({ state, word: drawWorkingWord() }));
    if (spell.state !== state) setSpell({ state, word: drawWorkingWord() });
    return describeSessionState(state, activeAt, spell.word);
}
