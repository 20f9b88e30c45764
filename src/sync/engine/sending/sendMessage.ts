import { random } from '@/platform/cryptography/random';
import { t } from '@/text/t';
import { retryNow } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import { ownEntry } from '@/utils/values/ownEntry';
import { isKezMetadataV1 } from '../../agents/kezMetadata';
import { retrySessionEntry, sessionEntries } from '../../newSession/start/sessionEntry';
import type { SendMessageOptions } from '../../outgoing';
import type { Session } from '../../records';
import {
    type MessageModeMeta,
    resolveMessageDeliveryMeta,
    resolveMessageModeMeta,
    UnsupportedPermissionModeError,
} from '../../sessions/messageMeta';
import { hasEndedForGood } from '../../sessions/resumeAvailability';
import { untilOnline } from '../../storage/signOfLife';
import { hasWaitingMessage } from '../../storage/slices/sessionMessages';
import { trackMessageSent } from '../../track';
import type { EngineContext } from '../engineContext';
import { showOwnMessages } from '../messages/messageQueue';
import { watchForDelay } from './lateMessages';
import { uploadMessageImages } from './messageImages';
import { outboxOf } from './outbox';
import { fileRecord, type OutgoingRecord, sealRecord, userRecord } from './outgoingRecords';
import { findRetried } from './retriedMessages';
import { maybeStartBackgroundSendWatchdog, notifyMessageSendFailed } from './sendWatchdog';
import { ensureSessionReady } from './sessionReadiness';

/**
 * Sends everything that a user writes to an agent: the message shows at once, waits in the outbox, and leaves with its
 * session's send loop. Resolves to whether it was queued, or with `awaitDelivery` to whether the relay has it. If it
 * was refused, the user has been told why, unless the message is no longer wanted.
 */
export async function sendMessage(
    engine: EngineContext,
    sessionId: string,
    text: string,
    options: SendMessageOptions = {},
): Promise<boolean> {
    const { displayText, source = 'chat', attachments = [], awaitDelivery, signal, isCurrent, onAccepted } = options;
    const { storage, clock } = engine;
    const encryption = engine.account?.encryption;
    const readSession = () => ownEntry(storage.getState().sessions, sessionId);
    const isWanted = () =>
        !signal?.aborted && engine.account?.encryption === encryption && (isCurrent === undefined || isCurrent());

    if (!isWanted()) return false;
    // Read before the first wait: if the relay confirms a taken-back message meanwhile, sending it again must still use
    // its old id.
    const takenBack = engine.unsentMessages.takenBack(sessionId);
    try {
        await ensureSessionReady(engine, sessionId);
    } catch (error) {
        if (isWanted()) engine.alert(t('common.error'), errorMessage(error, 'Failed to sync session'));
        return false;
    }
    if (source !== 'new_session' && looksEnded(engine, sessionId) && (await hasEnded(engine, sessionId))) {
        if (!isWanted()) return false;
        engine.alert(t('message.notSentTitle'), t('message.sessionEnded'));
        if (engine.appState !== 'active') void notifyMessageSendFailed(engine);
        return false;
    }
    const session = readSession();
    const keys = encryption?.getSessionEncryption(sessionId);
    if (!isWanted() || !session || !keys) return false;
    // A message in an unsupported mode is refused before its pictures are uploaded.
    const images =
        resolveModes(engine, session) &&
        (await uploadMessageImages(engine, session, text, attachments, { signal, isWanted }));
    if (!images) return false;
    const files: OutgoingRecord[] = [];
    for (const image of images) {
        // The record and its outbox entry share one id, by which the app finds the picture again if it cannot be sent.
        const id = random.uuid();
        files.push(await sealRecord('attachment', fileRecord(id, image, clock), keys, clock, id));
    }

    const current = readSession();
    if (!isWanted() || !current) return false;
    // Read again, because the user may have chosen another mode while the pictures were being uploaded.
    const modes = resolveModes(engine, current);
    if (!modes) return false;
    const isBusy = hasWaitingMessage(ownEntry(storage.getState().sessionMessages, sessionId));
    const delivery = resolveMessageDeliveryMeta(current, source === 'new_session', isBusy);
    const retried = files.length > 0 ? undefined : await findRetried(keys, takenBack, text, modes);
    const record = userRecord(text, delivery, modes, displayText);
    const message = await sealRecord('user', record, keys, clock, retried?.localId);
    if (!isWanted() || !readSession() || encryption?.getSessionEncryption(sessionId) !== keys) return false;

    // The relay may have had the message since its first attempt, so it is looked for from there on.
    const { afterSeq } = retried ?? { afterSeq: engine.streams.get(sessionId)?.lastSeq };
    queue(engine, sessionId, files, message, afterSeq);
    engine.operations.releaseSpawnedSession(sessionId);
    // A start that had given up on the session finds it ready now.
    void retrySessionEntry(sessionId);
    if (source !== 'voice') clearSentDraft(engine, session, text);
    onAccepted?.();
    trackMessageSent(source, session.metadata);
    storage.getState().markSessionMessageSent(sessionId);
    const { localId } = message.entry;
    const delivered = awaitDelivery ? engine.unsentMessages.untilSettled(localId) : true;
    outboxOf(engine, sessionId).loop.invalidate();
    // An earlier message may be pausing between two attempts. Somebody who writes again should not have to wait for
    // that.
    retryNow();
    maybeStartBackgroundSendWatchdog(engine);
    return delivered;
}

/**
 * Puts the message into the outbox, the stored unsent messages and the transcript. Its files go ahead of the text that
 * speaks of them.
 */
function queue(
    engine: EngineContext,
    sessionId: string,
    files: readonly OutgoingRecord[],
    message: OutgoingRecord,
    afterSeq: number | undefined,
): void {
    const records = [...files, message];
    const { localId, content } = message.entry;
    outboxOf(engine, sessionId).entries.push(...records.map(({ entry }) => ({ ...entry, messageId: localId })));
    engine.unsentMessages.add({
        sessionId,
        localId,
        content,
        createdAt: engine.clock.now(),
        pictures: files.map(({ entry }) => ({ localId: entry.localId, content: entry.content })),
        afterSeq,
    });
    watchForDelay(engine, sessionId, localId);
    showOwnMessages(
        engine,
        sessionId,
        records.flatMap(({ shown }) => shown ?? []),
    );
}

/**
 * Whether the session seems to have ended for good. Without a connection this device cannot know, and a session that is
 * still being started has not ended.
 */
function looksEnded({ storage }: EngineContext, sessionId: string): boolean {
    const { sessions, machines, socketStatus } = storage.getState();
    const session = ownEntry(sessions, sessionId);
    if (!session || socketStatus !== 'connected' || ownEntry(sessionEntries.getState(), sessionId)) return false;
    return hasEndedForGood(session, ownEntry(machines, session.metadata?.machineId ?? '') ?? null);
}

/**
 * Waits some seconds for a sign of life, because an agent that has only just started, or whose computer has just
 * woken, looks ended until then. If the user leaves the app, the wait ends at once: the phone may freeze its timer, and
 * the message would stay unsent.
 */
async function hasEnded(engine: EngineContext, sessionId: string): Promise<boolean> {
    const { storage: store, clock, lifecycle } = engine;
    const isArchived = ownEntry(store.getState().sessions, sessionId)?.metadata?.lifecycleState === 'archived';
    if (isArchived || engine.appState !== 'active') return true;
    let stopFollowing = () => {};
    const left = new Promise<false>((resolve) => {
        stopFollowing = lifecycle.subscribe(() => resolve(false));
    });
    const isOnline = await Promise.race([untilOnline(sessionId, { store, clock }), left]);
    stopFollowing();
    return !isOnline && looksEnded(engine, sessionId);
}

/** Null if the session's version of the command line does not support the chosen mode. The user has been told. */
function resolveModes(engine: EngineContext, session: Session): MessageModeMeta | null {
    try {
        const sentMode = engine.streams.get(session.id)?.planMode.sentMode;
        return resolveMessageModeMeta(session, engine.storage.getState().settings, sentMode);
    } catch (error) {
        if (!(error instanceof UnsupportedPermissionModeError)) throw error;
        engine.alert(t('common.error'), error.message);
        return null;
    }
}

/**
 * Clears the draft of a Kez session, which all devices share, unless somebody has changed it since the sending began.
 */
function clearSentDraft({ storage, operations }: EngineContext, before: Session, text: string): void {
    const session = ownEntry(storage.getState().sessions, before.id);
    if (!isKezMetadataV1(session?.metadata) || session?.draftUpdatedAt !== before.draftUpdatedAt) return;
    if (!session?.draft || session.draft === text) operations.clearKezComposer(before.id);
}
