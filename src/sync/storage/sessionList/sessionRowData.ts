import { ownEntry } from '@/utils/values/ownEntry';
import { isKezMetadata } from '../../agents/kezMetadata';
import { getKezActivityIndicators, getKezGitSummary, getKezIdentity } from '../../agents/kezStatus';
import type { Machine, Project, Session } from '../../records';
import { getSessionActivityAt } from '../../sessions/lastSeen';
import { getSessionName, getSessionSubtitle } from '../../sessions/sessionName';
import { getSessionAvatarId, getSessionProjectId, resolveSessionAvatar } from '../../sessions/sessionPicture';
import { isMachineOnline, resolveSessionState, type SessionState } from '../../sessions/sessionState';

/** Everything that a list shows of a session, flat, so that two rows can be compared field by field. */
export interface SessionRowData {
    id: string;
    botId: string | null;
    botUsername: string | null;
    name: string;
    subtitle: string;
    avatarId: string;
    flavor: string | null;
    clientId: string | null;
    /** Harness and provider of a Kez session. */
    identityLine: string | null;
    providerKind: string | null;
    modelName: string | null;
    /** What runs inside a Kez session, such as "2+1 subagents · 3 tasks". */
    activitySummary: string | null;
    gitChangedFiles: number | null;
    gitCountsExact: boolean;
    gitDeletions: number | null;
    gitInsertions: number | null;
    gitBranch: string | null;
    state: SessionState;
    createdAt: number;
    lastActivityAt: number;
    /** Absent while the session is active, because it changes with every sign of life. */
    activeAt?: number;
    hasDraft: boolean;
    /** Also true while the agent is on its way, so that the row does not change its place when the agent arrives. */
    active: boolean;
    archived: boolean;
    machineId: string | null;
    machineName: string | null;
    machineOffline: boolean;
    path: string | null;
    homeDir: string | null;
    completedTodosCount: number;
    totalTodosCount: number;
    hasUnread: boolean;
    projectId: string | null;
    projectName: string | null;
    workspaceId: string | null;
    workspaceName: string | null;
    projectAvatarUri: string | null;
    projectAvatarThumbhash: string | null;
    avatarUri: string | null;
    avatarThumbhash: string | null;
}

/**
 * A command-line session is archived as soon as it stops, a Kez session only when its lifecycle says so. A session that
 * the user is archiving right now counts as archived at once, and one whose agent is on its way does not.
 */
export function isSessionArchived(session: Session, archivingSessionIds: ReadonlySet<string>): boolean {
    return (
        archivingSessionIds.has(session.id) ||
        session.metadata?.lifecycleState === 'archived' ||
        (!isKezMetadata(session.metadata) && !session.active && !session.expectedSince)
    );
}

export function buildSessionRowData(
    session: Session,
    archivingSessionIds: ReadonlySet<string>,
    unreadSessionIds: ReadonlySet<string>,
    machines: Readonly<Record<string, Machine>>,
    projects: Readonly<Record<string, Project>> = {},
): SessionRowData {
    const { metadata, todos = [] } = session;
    const identity = getKezIdentity(metadata);
    const git = getKezGitSummary(metadata);
    const machine = metadata?.machineId ? ownEntry(machines, metadata.machineId) : undefined;
    const projectId = getSessionProjectId(session);
    const project = projectId === null ? undefined : ownEntry(projects, projectId);
    const projectAvatar = isKezMetadata(metadata) ? project?.avatar : null;
    const avatar = resolveSessionAvatar(session, projects);
    const gitBranch = metadata?.gitBranch;

    return {
        id: session.id,
        botId: metadata?.bot?.id ?? null,
        botUsername: metadata?.bot?.username ?? null,
        name: getSessionName(session),
        subtitle: getSessionSubtitle(session),
        avatarId: getSessionAvatarId(session),
        flavor: metadata?.flavor ?? null,
        clientId: metadata?.client?.id ?? null,
        identityLine: identity && `${identity.clientName} · ${identity.providerName}`,
        providerKind: identity?.providerKind ?? metadata?.provider?.kind ?? null,
        modelName: identity?.modelName ?? null,
        activitySummary: summarizeActivity(session),
        gitChangedFiles: git?.changedFiles ?? null,
        gitCountsExact: git?.countsExact ?? true,
        gitDeletions: git?.deletions ?? null,
        gitInsertions: git?.insertions ?? null,
        gitBranch: typeof gitBranch === 'string' ? gitBranch : null,
        state: resolveSessionState({
            agentState: session.agentState,
            thinking: session.thinking,
            isOnline: session.presence === 'online',
        }),
        createdAt: session.createdAt,
        lastActivityAt: getSessionActivityAt(session),
        ...(!session.active && { activeAt: session.activeAt }),
        hasDraft: !!session.draft,
        active: session.active || !!session.expectedSince,
        archived: isSessionArchived(session, archivingSessionIds),
        machineId: metadata?.machineId ?? null,
        machineName: machine?.metadata?.displayName || machine?.metadata?.host || metadata?.host || null,
        machineOffline: machine !== undefined && !isMachineOnline(machine),
        path: metadata?.path ?? null,
        homeDir: metadata?.homeDir ?? null,
        completedTodosCount: todos.filter((todo) => todo.status === 'completed').length,
        totalTodosCount: todos.length,
        hasUnread: unreadSessionIds.has(session.id),
        projectId,
        projectName: project?.name ?? metadata?.project?.name ?? null,
        workspaceId: metadata?.workspace?.id ?? null,
        workspaceName: metadata?.workspace?.name ?? null,
        projectAvatarUri: projectAvatar?.uri || null,
        projectAvatarThumbhash: projectAvatar?.thumbhash || null,
        avatarUri: avatar?.uri || null,
        avatarThumbhash: avatar?.thumbhash || null,
    };
}

function summarizeActivity(session: Session): string | null {
    const entries = getKezActivityIndicators(session.metadata).map(
        ({ key, count, queued }) => `${count}${queued ? `+${queued}` : ''} ${key}`,
    );
    return entries.join(' · ') || null;
}
