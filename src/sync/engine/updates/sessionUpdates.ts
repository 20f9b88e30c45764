import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import { usesControlledSessionUi } from '../../agents/kezCapabilities';
import type { Session } from '../../records';
import { resolveControlHandoffDirection } from '../../sessions/controlHandoff';
import type { EngineContext } from '../engineContext';
import { isOnScreen, refreshAfterNews, requestUnknownSession } from '../lifecycle/sessionRefresh';
import { followPlanMode } from '../messages/planMode';
import { avatarAfterUpdate } from '../pictures/sessionAvatarRules';
import { forgetOutbox } from '../sending/outbox';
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

    // Other updates were applied during the waits: what this one does not carry comes from them.
    const current = held();
    if (!current) return;
    // No version tells which project is the latest, and a list may have overtaken this.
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
    // A list may have brought it long before, as after a line that was lost.
    const isNews = changed.agentStateVersion > current.agentStateVersion;
    followPlanMode(engine, engine.streams.of(id), isNews ? 'state' : 'push');
    if (isOnScreen(engine, id)) engine.operations.gitStatus.invalidate(id);
    if (usesControlledSessionUi(changed.metadata)) noticeHandoff(engine, current, changed);
}

/** Whoever had control wrote records that the other side may not have been told of. */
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

/** Leaves nothing of the session. Whatever still runs for it finds it gone. */
export function handleDeleteSession(engine: EngineContext, sessionId: string): void {
    log.log('🗑️ Delete session update received');
    engine.deletedIds.push(sessionId);
    engine.avatars.cancel(sessionId);
    engine.storage.getState().deleteSession(sessionId);
    engine.account?.encryption.removeSessionEncryption(sessionId);
    engine.operations.gitStatus.clearForSession(sessionId);
    engine.preloader.cancel(sessionId);
    engine.streams.delete(sessionId);
    forgetOutbox(engine, sessionId);
    engine.loops.projects.invalidate();
    log.log(`🗑️ Session ${sessionId} deleted from local storage`);
}
