import { t } from '@/text/t';
import type { AgentState } from '@/wire/agentState';
import { selectPendingCommunications } from '../agents/agentQuestions';
import type { Machine, Session } from '../records';
import { formatLastSeen } from './lastSeen';

export type SessionState =
    | 'disconnected'
    /** The agent waits for leave to use a tool. */
    | 'permission_required'
    /** The agent waits for an answer to its question. */
    | 'input_required'
    | 'thinking'
    /** Online and idle. */
    | 'waiting';

/** What the user has to do comes before what the agent is doing. */
export function resolveSessionState({
    agentState,
    thinking,
    isOnline,
}: {
    agentState: AgentState | null;
    thinking: boolean;
    isOnline: boolean;
}): SessionState {
    if (!isOnline) return 'disconnected';
    if (Object.keys(agentState?.requests ?? {}).length > 0) return 'permission_required';
    if (selectPendingCommunications(agentState).length > 0) return 'input_required';
    return thinking ? 'thinking' : 'waiting';
}

export const waitsForUser = (state: SessionState) => state === 'permission_required' || state === 'input_required';

export interface SessionStatus {
    state: SessionState;
    isConnected: boolean;
    statusText: string;
    shouldShowStatus: boolean;
    statusColor: string;
    statusDotColor: string;
    isPulsing?: true;
}

const ATTENTION_COLOR = '#FF9500';
/** For a session whose present state is not known. */
export const UNKNOWN_COLOR = '#999';

/** `workingWord` is one of the words for an agent at work. It should stay the same until the agent rests. */
export function describeSessionState(state: SessionState, activeAt: number, workingWord: string): SessionStatus {
    const status = (statusText: string, color: string, more?: Pick<SessionStatus, 'isPulsing'>): SessionStatus => ({
        state,
        isConnected: state !== 'disconnected',
        statusText,
        shouldShowStatus: state !== 'waiting',
        statusColor: color,
        statusDotColor: color,
        ...more,
    });
    switch (state) {
        case 'disconnected':
            return status(t('status.lastSeen', { time: formatLastSeen(activeAt) }), UNKNOWN_COLOR);
        case 'permission_required':
            return status(t('status.permissionRequired'), ATTENTION_COLOR, { isPulsing: true });
        case 'input_required':
            return status(t('status.inputRequired'), ATTENTION_COLOR, { isPulsing: true });
        case 'thinking':
            return status(`${workingWord.toLowerCase()}…`, '#007AFF', { isPulsing: true });
        case 'waiting':
            return status(t('status.online'), '#34C759');
    }
}

/** Whether the session's agent is in the middle of something, which may be waiting for its user. */
export function isAgentAtWork({ agentState, thinking, presence }: Session): boolean {
    const state = resolveSessionState({ agentState, thinking, isOnline: presence === 'online' });
    return state !== 'disconnected' && state !== 'waiting';
}

export function isMachineOnline(machine: Machine): boolean {
    return machine.active;
}

const GONE_AFTER_MS = 30 * 86_400_000;

/** Whether the computer has been away for so long that hardly anybody expects it back. */
export function isMachineGone(machine: Machine): boolean {
    return !isMachineOnline(machine) && Date.now() - machine.activeAt > GONE_AFTER_MS;
}

export function isSessionActive(session: Session): boolean {
    return session.active;
}

/**
 * Session and computer each give a sign of life now and then. If both went to sleep at once, their last ones may be
 * this far apart.
 */
const SAME_MOMENT_MS = 5 * 60_000;

/**
 * Whether the session went offline together with its computer. Then nobody has ended it, and it goes on when the
 * computer wakes. A session that stopped while its computer stayed online has ended by itself.
 */
export function isAsleep({ active, activeAt, metadata }: Session, machine: Machine | null | undefined): boolean {
    if (active || !machine || isMachineOnline(machine) || metadata?.lifecycleState === 'archived') return false;
    return Math.abs(activeAt - (machine.activeAt ?? 0)) <= SAME_MOMENT_MS;
}

/** A session is online for as long as it is active. */
export function isSessionOnline(session: Session): boolean {
    return isSessionActive(session);
}
