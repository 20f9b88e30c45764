import type { DecryptedMessage } from '@/encryption/decryptedMessage';
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { ownEntry } from '@/utils/values/ownEntry';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import { normalizeRawMessage } from '../../transcript/normalizeRawMessage';
import type { EngineContext } from '../engineContext';
import { isOnScreen, refreshSessionDataSoon, requestUnknownSession } from '../lifecycle/sessionRefresh';
import { enqueueMessages } from '../messages/messageQueue';
import { isInDoubt, type SessionStream } from '../messages/sessionStreams';
import { touchSession } from '../sessionWrites';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';
import { turnBoundary, writtenAt } from './turnBoundary';

/**
 * A message that directly follows the last known one goes straight into the transcript. Any other one shows that
 * messages are missing. The stream's loop then fetches them all, or for a session that is not on the screen the next
 * refresh does.
 */
export async function handleNewMessage(
    engine: EngineContext,
    { sid: sessionId, message }: ApiUpdateOf<'new-message'>,
    update: UpdateStamp,
): Promise<void> {
    const encryption = await keysOf(engine, sessionId);
    if (!encryption) {
        requestUnknownSession(engine, sessionId);
        return;
    }
    const stream = engine.streams.of(sessionId);
    const opening = encryption.decryptMessage(message);
    // Some messages take longer to decrypt than others, but all are received in the order in which they came.
    const received = stream.arrivals.then(async () => {
        const opened = await opening;
        if (opened && engine.streams.isCurrent(stream)) receive(engine, stream, opened, update);
    });
    // A message that fails must not hold up the next ones.
    stream.arrivals = received.catch(() => {});
    await received;
}

/**
 * Whether the agent has given a sign of life since it wrote the record. A copied conversation may begin with a turn that
 * only ends in the original, and its records may be read after the first sign of life of the new agent.
 */
function isFromBefore({ storage }: EngineContext, { sessionId }: SessionStream, content: unknown): boolean {
    const time = writtenAt(content);
    return time > 0 && time < (ownEntry(storage.getState().sessions, sessionId)?.thinkingAt ?? 0);
}

function receive(engine: EngineContext, stream: SessionStream, message: DecryptedMessage, update: UpdateStamp): void {
    const { sessionId } = stream;
    const { id, localId, createdAt, content, seq } = message;
    if (!ownEntry(engine.storage.getState().sessions, sessionId)) requestUnknownSession(engine, sessionId);
    if (!stream.latestUpdate || update.seq > stream.latestUpdate.seq) stream.latestUpdate = update;
    const boundary = turnBoundary(content);
    // A late record must not show an agent as working that has finished since.
    if (boundary && seq > stream.lastTurnSeq) {
        stream.lastTurnSeq = seq;
        if (boundary === 'end' || !isFromBefore(engine, stream, content)) {
            touchSession(engine, stream, { thinking: boundary === 'start' });
        }
    }

    const isSeen = isOnScreen(engine, sessionId);
    if (isSeen) stream.planMode.hearWhileSeen(seq);
    const isNext = stream.lastSeq !== undefined && seq === stream.lastSeq + 1 && !isInDoubt(engine, stream);
    const isGap = !isNext && (stream.lastSeq === undefined || seq > stream.lastSeq);
    // Some records have nothing to show, but they count as received like all others.
    const normalized = isNext || isSeen ? normalizeRawMessage(id, localId, createdAt, content, seq) : undefined;
    if (isNext) {
        stream.lastSeq = seq;
        stream.lastId = id;
        stream.checkedAt = engine.connectionCount;
        if (normalized) enqueueMessages(engine, sessionId, [normalized]);
    } else if (isGap && (isSeen || (stream.lastSeq === undefined && stream.refreshedAt !== undefined))) {
        // The first page may be on its way already, without this message, so the loop has to run once more.
        stream.loop.invalidate();
    }
    if (isSeen) followFiles(engine, sessionId, { isTurnEnd: boundary === 'end', isGap, message: normalized });
    refreshSessionDataSoon(engine, sessionId);
}

/** Waits for a session list that may be on its way, but does not request one. */
async function keysOf(engine: EngineContext, sessionId: string): Promise<SessionEncryption | null> {
    const find = () => engine.account?.encryption.getSessionEncryption(sessionId) ?? null;
    const known = find();
    if (known) return known;
    await engine.loops.sessions.awaitQueue();
    return find();
}

/**
 * Runs git after a record that tells of changed files, or may hide some. To run it after every record would be too much
 * for a large repository.
 */
function followFiles(
    { operations, storage }: EngineContext,
    sessionId: string,
    { isTurnEnd, isGap, message }: { isTurnEnd: boolean; isGap: boolean; message?: NormalizedMessage },
): void {
    const blocks = message?.role === 'agent' ? message.content : [];
    const { isMutableToolCall } = storage.getState();
    const hasToolWritten = blocks.some(
        (block) => block.type === 'tool-result' && isMutableToolCall(sessionId, block.tool_use_id),
    );
    // A tool's result may be among the missing messages.
    if (isGap || hasToolWritten) operations.gitStatus.followTool(sessionId);
    else if (isTurnEnd) operations.gitStatus.follow(sessionId);
}
