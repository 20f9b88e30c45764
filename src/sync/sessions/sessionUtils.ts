import { t } from '@/text/t';
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import type { AgentState, Machine, Session } from '@/wire/storageTypes';
import { selectPendingCommunications } from '../agents/agentQuestions';
import { isKezMetadata } from '../agents/kezMetadata';
import type { Project } from '../storage/records';

// --- State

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

/** `workingWord` is one of the words for an agent at work; it should stay the same for a whole spell. */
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
            return status(t('status.lastSeen', { time: formatLastSeen(activeAt) }), '#999');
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

export function isMachineOnline(machine: Machine): boolean {
    return machine.active;
}

export function isSessionActive(session: Session): boolean {
    return session.active;
}

/** A session is online for as long as it is active. */
export function isSessionOnline(session: Session): boolean {
    return isSessionActive(session);
}

// --- Names

export function getSessionName(session: Session): string {
    return session.metadata?.bot?.name || session.metadata?.summary?.text || t('session.newChat');
}

export function getSessionSubtitle({ metadata }: Session): string {
    return metadata ? formatPathRelativeToHome(metadata.path, metadata.homeDir) : t('status.unknown');
}

/** When something last happened that the user would care about. */
export function getSessionActivityAt(session: Session): number {
    return session.metadata?.lastMeaningfulMessageAt ?? session.lastMessageSentAt ?? session.createdAt;
}

export function formatLastSeen(time: number, active = false): string {
    if (active) return t('status.activeNow');
    const days = daysSince(time);
    if (days < 1) return formatRelativeTime(time);
    if (days < 7) return t('sessionHistory.daysAgo', { count: days });

    const date = new Date(time);
    const isThisYear = date.getFullYear() === new Date().getFullYear();
    return date.toLocaleDateString(undefined, {
        month: 'short',
        day: 'numeric',
        ...(!isThisYear && { year: 'numeric' }),
    });
}

const minutesSince = (time: number) => Math.floor((Date.now() - time) / 60_000);
const daysSince = (time: number) => Math.floor(minutesSince(time) / (24 * 60));

/** How old something is, in its largest whole unit. */
export function formatRelativeTime(time: number): string {
    const minutes = minutesSince(time);
    const hours = Math.floor(minutes / 60);
    const days = daysSince(time);
    if (minutes < 1) return t('time.justNow');
    if (hours < 1) return t('time.minutesAgo', { count: minutes });
    if (days < 1) return t('time.hoursAgo', { count: hours });
    return t('time.daysAgo', { count: days });
}

const platformNames = new Map([
    ['darwin', 'macOS'],
    ['win32', 'Windows'],
    ['linux', 'Linux'],
    ['android', 'Android'],
    ['ios', 'iOS'],
    ['aix', 'AIX'],
    ['freebsd', 'FreeBSD'],
    ['openbsd', 'OpenBSD'],
    ['sunos', 'SunOS'],
]);

export function formatOSPlatform(platform: string | null | undefined): string {
    return platformNames.get(platform?.toLowerCase() ?? '') ?? platform ?? '';
}

/**
 * Only what lies in the home directory becomes shorter, not a neighbour whose name begins alike. Behind "~" comes a slash
 * on every computer: that is how the form for new sessions knows the home directory.
 */
export function formatPathRelativeToHome(path: string, home: string | null | undefined): string {
    if (!home) return path;
    const base = home.replace(/[/\\]$/, '');
    if (!path.startsWith(base)) return path;
    const rest = path.slice(base.length);
    if (rest === '') return '~';
    return /^[/\\]/.test(rest) ? `~/${rest.slice(1)}` : path;
}

// --- Pictures

/** Sessions of one bot, or in one directory, share their drawn avatar. */
export function getSessionAvatarId({ id, metadata }: Session): string {
    if (metadata?.bot) return `${metadata.machineId ?? ''}:bot:${metadata.bot.id}`;
    if (metadata?.machineId && metadata.path) return `${metadata.machineId}:${metadata.path}`;
    return id;
}

export function getSessionProjectId(session: Session): string | null {
    return session.projectId?.trim() || session.metadata?.project?.id.trim() || null;
}

/** Run by the harness of this product. */
export function isJorviAgentSession(session: Session): boolean {
    return isKezMetadata(session.metadata);
}

/** The session's own picture, or its project's where the Kez harness runs it. */
export function resolveSessionAvatar(
    session: Session,
    projects: Readonly<Record<string, Project>>,
): LoadedAvatar | null {
    if (session.avatar?.uri) return session.avatar;
    const projectId = isJorviAgentSession(session) ? getSessionProjectId(session) : null;
    return (projectId !== null && projects[projectId]?.avatar) || null;
}
