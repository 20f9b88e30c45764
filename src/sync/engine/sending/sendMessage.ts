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
 * Everything that a user writes to an agent goes through here: it shows at once, waits in the outbox and leaves with its
 * session's send loop. Resolves to whether it was queued, or with `awaitDelivery` to whether the relay has it. Refusals have
 * been told, unless nobody wants it any more.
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
    // Before the first wait: what arrives meanwhile was not there when its writer pressed "Send".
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
    // What cannot go out is refused before the upload.
    const images =
        resolveModes(engine, session) &&
        (await uploadMessageImages(engine, session, text, attachments, { signal, isWanted }));
    if (!images) return false;
    const files: OutgoingRecord[] = [];
    for (const image of images) {
        // One id for both, by which the app finds the picture again if it cannot be sent.
        const id = random.uuid();
        files.push(await sealRecord('attachment', fileRecord(id, image, clock), keys, clock, id));
    }

    const current = readSession();
    if (!isWanted() || !current) return false;
    // The composer lets its user choose others while the pictures are under way.
    const modes = resolveModes(engine, current);
    if (!modes) return false;
    const isBusy = hasWaitingMessage(ownEntry(storage.getState().sessionMessages, sessionId));
    const delivery = resolveMessageDeliveryMeta(current, source === 'new_session', isBusy);
    const retried = files.length > 0 ? undefined : await findRetried(keys, takenBack, text, modes);
    const record = userRecord(text, delivery, modes, displayText);
    const message = await sealRecord('user', record, keys, clock, retried?.localId);
    if (!isWanted() || !readSession() || encryption?.getSessionEncryption(sessionId) !== keys) return false;

    // The relay may have it since the first attempt.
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
    // An earlier message may be waiting for its next attempt. Who writes again does not want to wait for that.
    retryNow();
    maybeStartBackgroundSendWatchdog(engine);
    return delivered;
}

/** From here on the message is the engine's. The files go ahead of the text that speaks of them. */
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

/** Only what a living connection has told is certain, and a session that still comes up does not run yet. */
function looksEnded({ storage }: EngineContext, sessionId: string): boolean {
    const { sessions, machines, socketStatus } = storage.getState();
    const session = ownEntry(sessions, sessionId);
    if (!session || socketStatus !== 'connected' || ownEntry(sessionEntries.getState(), sessionId)) return false;
    return hasEndedForGood(session, ownEntry(machines, session.metadata?.machineId ?? '') ?? null);
}

/**
 * An agent that has only just started, or whose computer has just woken, looks ended until its first sign of life. Whoever
 * leaves the app does not wait for that: the phone may hold the timers until they are back, with the message still unsent.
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

/** Null after a refusal, which comes before anything is uploaded. */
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

/** The composer of a Kez session is shared. What was written there since the sending began stays. */
function clearSentDraft({ storage, operations }: EngineContext, before: Session, text: string): void {
    const session = ownEntry(storage.getState().sessions, before.id);
    if (!isKezMetadataV1(session?.metadata) || session?.draftUpdatedAt !== before.draftUpdatedAt) return;
    if (!session?.draft || session.draft === text) operations.clearKezComposer(before.id);
}
