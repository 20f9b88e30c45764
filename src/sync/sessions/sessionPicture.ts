import { usualSpelling } from '@/utils/paths/windowsPath';
import { ownEntry } from '@/utils/values/ownEntry';
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import { isKezMetadata } from '../agents/kezMetadata';
import type { Project, Session } from '../records';

/** Sessions of one bot, or in one directory, share their drawn avatar. */
export function getSessionAvatarId({ id, metadata }: Pick<Session, 'id' | 'metadata'>): string {
    if (metadata?.bot) return `${metadata.machineId ?? ''}:bot:${metadata.bot.id}`;
    if (metadata?.machineId && metadata.path) return `${metadata.machineId}:${usualSpelling(metadata.path)}`;
    return id;
}

export function getSessionProjectId(session: Session): string | null {
    return session.projectId?.trim() || session.metadata?.project?.id.trim() || null;
}

/** Whether the harness of this product runs the session. */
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
    return (projectId !== null && ownEntry(projects, projectId)?.avatar) || null;
}
