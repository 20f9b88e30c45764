import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { t } from '@/text/t';
import { ownEntry } from '@/utils/values/ownEntry';
import type { UnsentMessage } from '../../storage/persistence';
import type { UserMessageServerId } from '../../transcript/messageTypes';
import { normalizeRawMessage } from '../../transcript/normalizeRawMessage';
import type { EngineContext } from '../engineContext';
import { confirmMessages } from '../messages/arrivals';
import { requestPage } from '../messages/messagePages';
import { showOwnMessages } from '../messages/messageQueue';
import type { SessionStream } from '../messages/sessionStreams';
import { giveUp } from './pendingMessages';

/**
 * The ids of the messages that are no longer being sent, and that the relay has not sent back yet. Those that the next
 * fetch does not bring either can only be in a part of the transcript that is not loaded.
 */
export function listPosted({ storage, outboxes }: EngineContext, sessionId: string): string[] {
    const waiting = new Set(outboxes.get(sessionId)?.entries.map(({ localId }) => localId));
    const { messages = [] } = ownEntry(storage.getState().sessionMessages, sessionId) ?? {};
    return messages.flatMap((message) => {
        if (!message.isUnsent || message.kind === 'agent-event') return [];
        const localId = message.kind === 'tool-call' ? message.tool.callId : message.localId;
        return localId === null || waiting.has(localId) ? [] : message.id;
    });
}

/**
 * Finds out what became of a session's messages that are no longer being sent, such as those from before a restart:
 * each has reached the relay after all, or now shows as not sent. A message that still waits in the outbox is only put
 * back into a transcript that has lost it. Call it once the session's newest page is loaded, with what `listPosted` gave
 * before that fetch. Rejects when the relay cannot be asked.
 */
export async function settleLeftMessages(
    engine: EngineContext,
    stream: SessionStream,
    posted: readonly string[],
): Promise<void> {
    const { unsentMessages, account, streams, storage } = engine;
    const { sessionId } = stream;
    if (stream.lastSeq === undefined) return;
    storage.getState().placePostedMessages(sessionId, posted);
    const keys = account?.encryption.getSessionEncryption(sessionId);
    const left = unsentMessages.inDoubt(sessionId);
    if (!keys || left.length === 0) return;

    const newest = stream.lastSeq;
    const arrived = await findInHistory(engine, stream, left);
    if (!streams.isCurrent(stream)) return;
    confirmMessages(engine, new Set(arrived.map(({ localId }) => localId)));
    storage.getState().applyUserMessageServerIds(sessionId, arrived);
    const missing = unsentMessages.missUpTo(newest, new Set(left.map(({ localId }) => localId)));

    for (const message of missing) {
        const { localId, reason = t('message.appClosed'), createdAt, isTakenBack } = message;
        if (isTakenBack) {
            unsentMessages.settle(localId);
            continue;
        }
        const shown = unsentMessages.isUnshown(localId) ? await openMessage(keys, message) : [];
        // While the message was being decrypted, it may have arrived, or its session may have been deleted.
        if (!unsentMessages.inDoubt(sessionId).includes(message)) continue;
        showOwnMessages(engine, sessionId, shown);
        const isOnItsWay = engine.outboxes.get(sessionId)?.entries.some(({ messageId }) => messageId === localId);
        if (isOnItsWay) unsentMessages.settle(localId);
        else giveUp(engine, sessionId, new Set([localId]), reason, createdAt);
    }
}

/**
 * Looks for the messages at the relay, in the part of the transcript that is not loaded here. A message may have
 * arrived with only its answer lost, and the agent may have written many pages since.
 */
async function findInHistory(engine: EngineContext, stream: SessionStream, messages: readonly UnsentMessage[]) {
    const { sessionId } = stream;
    const sought = new Set(messages.map(({ localId }) => localId));
    const found: UserMessageServerId[] = [];
    let after = Math.min(...messages.map(({ afterSeq = 0 }) => afterSeq));
    while (sought.size > 0 && after + 1 < (stream.oldestSeq ?? 0)) {
        const page = await requestPage(engine, sessionId, { after, failure: `Failed to search ${sessionId}` });
        for (const { id, localId } of page.messages) {
            if (localId && sought.delete(localId)) found.push({ serverId: id, localId });
        }
        const highest = page.messages.at(-1)?.seq ?? after;
        if (!page.hasMore || highest <= after) break;
        after = highest;
    }
    return found;
}

async function openMessage(keys: SessionEncryption, { pictures = [], createdAt, ...text }: UnsentMessage) {
    const opening = [...pictures, text].map(
        async ({ localId, content }) =>
            normalizeRawMessage(localId, localId, createdAt, await keys.decryptRaw(content)) ?? [],
    );
    return (await Promise.all(opening)).flat();
}
