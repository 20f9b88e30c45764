import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import { usesControlledSessionUi } from '../../agents/kezCapabilities';
import type { Session } from '../../records';
import { resolveControlHandoffDirection } from '../../sessions/controlHandoff';
import type { EngineContext } from '../engineContext';
import { isOnScreen, refreshAfterNews, requestUnknownSession } from '../lifecycle/sessionRefresh';
import { followPlanMode } from '../messages/planMode';
import { avatarAfterUpdate } from '../pictures/sessionAvatarRules';
import { closeOutbox } from '../sending/outbox';
import { applySessions } from '../sessionWrites';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';

export async function handleUpdateSession(
    engine: EngineContext,
    body: ApiUpdateOf<'update-session'>,
    update: UpdateStamp,
): Promise<void> {
    const { id } = body;
    const held = () => ownEntry(engine.storage.getState().sessions, id);
    const keys = () => engine.account?.encryption.getSessionEncryption(id);
    if (!held() || !keys()) await engine.loops.sessions.awaitQueue();
    if (!held()) return;
    const encryption = keys();
    if (!encryption) {
        requestUnknownSession(engine, id);
        return;
    }
    const agentState = body.agentState && {
        agentState: await encryption.decryptAgentState(body.agentState.version, body.agentState.value),
        agentStateVersion: body.agentState.version,
    };
    const metadata = body.metadata && {
        metadata: await encryption.decryptMetadata(body.metadata.version, body.metadata.value),
        metadataVersion: body.metadata.version,
    };

    // Read again, because other updates may have been applied during the waits.
    const current = held();
    if (!current) return;
    // A session's project has no version number, so the times are compared: the session list may already have brought a
    // newer project than this update.
    const projectId = (current.projectUpdatedAt ?? 0) > update.createdAt ? undefined : body.projectId;
    const avatar = avatarAfterUpdate(current, { ...body, seq: update.seq });
    const isAvatarOnly = body.avatar !== undefined && !agentState && !metadata && projectId === undefined;
    if (isAvatarOnly && !avatar) return;
    const changed: Session = {
        ...current,
        ...avatar,
        // Updates may overtake each other. The version tells which value is the latest.
        ...(agentState && agentState.agentStateVersion >= current.agentStateVersion && agentState),
        ...(metadata && metadata.metadataVersion >= current.metadataVersion && metadata),
        ...(projectId !== undefined && { projectId, projectUpdatedAt: update.createdAt }),
        seq: Math.max(current.seq, update.seq),
        updatedAt: Math.max(current.updatedAt, update.createdAt),
    };
    applySessions(engine, [changed]);

    if (changed.projectId !== current.projectId) engine.loops.projects.invalidate();
    if (!agentState) return;
    // After a lost connection, a list may have brought this agent state long before its update.
    const isNews = changed.agentStateVersion > current.agentStateVersion;
    followPlanMode(engine, engine.streams.of(id), isNews ? 'state' : 'push');
    if (isOnScreen(engine, id)) engine.operations.gitStatus.follow(id);
    if (usesControlledSessionUi(changed.metadata)) noticeHandoff(engine, current, changed);
}

/**
 * Refreshes the session when control passes between the desktop and this app: the other side may have written records
 * that were not pushed.
 */
function noticeHandoff(engine: EngineContext, before: Session, after: Session): void {
    const direction = resolveControlHandoffDirection(
        before.agentState?.controlledByUser,
        after.agentState?.controlledByUser,
    );
    if (!direction) return;
    const side = direction === 'desktop-to-mobile' ? 'mobile' : 'desktop';
    log.log(`🔄 Control returned to ${side} for session ${after.id}, re-fetching messages`);
    refreshAfterNews(engine, engine.streams.of(after.id));
}

/** Removes everything that belongs to a session of which somebody has said that it is deleted. */
export function handleDeleteSession(engine: EngineContext, sessionId: string): void {
    log.log('🗑️ Delete session update received');
    clearSession(engine, sessionId, 'deleteSession');
    engine.unsentMessages.forgetSessions((id) => id === sessionId);
    log.log(`🗑️ Session ${sessionId} deleted from local storage`);
}

/**
 * Takes a session away that the relay does not know any more. What its user has typed there stays on the device:
 * `forgetUnlisted` decides about that.
 */
export function removeSession(engine: EngineContext, sessionId: string): void {
    clearSession(engine, sessionId, 'removeSession');
}

/** Whatever still runs for the session finds it gone. */
function clearSession(engine: EngineContext, sessionId: string, inStore: 'deleteSession' | 'removeSession'): void {
    engine.operations.storeTyped(sessionId);
    engine.deletedIds.push(sessionId);
    engine.avatars.cancel(sessionId);
    engine.storage.getState()[inStore](sessionId);
    engine.account?.encryption.removeSessionEncryption(sessionId);
    engine.operations.gitStatus.clearForSession(sessionId);
    engine.preloader.cancel(sessionId);
    engine.streams.delete(sessionId);
    closeOutbox(engine, sessionId);
    engine.loops.projects.invalidate();
}
