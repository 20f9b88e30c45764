import type { DecryptedMessage } from '@/encryption/decryptedMessage';
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { fieldsOf } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import type { ApiMessage } from '@/wire/messages';
import { attemptRelayCall } from '../../relay/relayCall';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import { normalizeRawMessage } from '../../transcript/normalizeRawMessage';
import type { EngineContext } from '../engineContext';
import { applySessions } from '../sessionWrites';
import { turnBoundary, writtenAt } from '../updates/turnBoundary';
import { applyMessages, type MessageSource } from './applyMessages';
import type { SessionStream } from './sessionStreams';

const PAGE_SIZE = 100;
/** As `before`, this asks for the newest page: it is above every message's number. */
export const NEWEST_PAGE = 2 ** 31 - 1;

interface MessagePage {
    /** Oldest first. */
    messages: ApiMessage[];
    /** The relay holds more in the direction that was asked for. */
    hasMore: boolean;
}

interface PageRequest {
    before?: number;
    after?: number;
    failure: string;
    signal?: AbortSignal;
}

export function requestPage(
    engine: EngineContext,
    sessionId: string,
    { before, after, failure, signal }: PageRequest,
): Promise<MessagePage> {
    const bound = before === undefined ? `after_seq=${after}` : `before_seq=${before}`;
    const { server, credentials } = engine.account!;
    return attemptRelayCall(server, credentials, {
        path: `/v3/sessions/${sessionId}/messages?${bound}&limit=${PAGE_SIZE}`,
        failure,
        signal,
        read: async (response) => {
            const answer = (await response.json()) as { messages?: unknown; hasMore?: unknown } | null;
            const messages = Array.isArray(answer?.messages) ? (answer.messages as ApiMessage[]) : [];
            return {
                messages: messages
                    .filter((message) => Number.isFinite(message?.seq))
                    .sort((first, second) => first.seq - second.seq),
                hasMore: answer?.hasMore === true,
            };
        },
    });
}

class PreloadCancelled extends Error {
    override readonly name = 'PreloadCancelled';

    constructor() {
        super('Session preload cancelled');
    }
}

/**
 * Decrypts the page's messages and puts those with something to show into the store. The caller has to hold the
 * stream's lock.
 */
export async function applyPage(
    engine: EngineContext,
    stream: SessionStream,
    encryption: SessionEncryption,
    { messages }: MessagePage,
    source: MessageSource | { preload: AbortSignal },
): Promise<void> {
    const { sessionId } = stream;
    /** False once the session was deleted. Nothing may be applied for it then. */
    const isWanted = () =>
        engine.streams.isCurrent(stream) && ownEntry(engine.storage.getState().sessions, sessionId) !== undefined;
    const checkPreload = () => {
        if (typeof source === 'string') return;
        const keys = engine.account?.encryption.getSessionEncryption(sessionId);
        if (source.preload.aborted || !isWanted() || keys !== encryption) throw new PreloadCancelled();
    };

    checkPreload();
    if (messages.length === 0) return;
    const readable = messages.filter(
        ({ id, createdAt, content }) => typeof id === 'string' && Number.isFinite(createdAt) && content,
    );
    const opened = await encryption.decryptMessages(readable);
    checkPreload();
    if (!isWanted()) return;

    if (source !== 'history') noticeTurnEnd(engine, stream, opened);
    const normalized: NormalizedMessage[] = [];
    for (const message of opened) {
        if (!message) continue;
        const { id, localId, createdAt, content, seq } = message;
        const entry = normalizeRawMessage(id, localId, createdAt, content, seq);
        if (entry) normalized.push(entry);
    }
    if (normalized.length === 0) return;
    applyMessages(engine, stream, normalized, source === 'history' ? source : 'page');
}

/**
 * Notices from a fetched page that the agent has finished, which the socket may have missed. It has finished if the end
 * of a turn is the agent's newest record.
 */
function noticeTurnEnd(
    engine: EngineContext,
    stream: SessionStream,
    messages: readonly (DecryptedMessage | null)[],
): void {
    const last = messages.findLast((message) => message && fieldsOf(message.content).role !== 'user');
    if (!last || turnBoundary(last.content) !== 'end' || last.seq <= stream.lastTurnSeq) return;
    stream.lastTurnSeq = last.seq;
    const session = ownEntry(engine.storage.getState().sessions, stream.sessionId);
    // The agent may have begun another turn since, whose records are not here yet. `thinkingAt` is by the clock of the
    // agent's computer, which may be ahead of the relay's, so it is compared with the later of both times.
    if (session?.thinking && Math.max(last.createdAt, writtenAt(last.content)) > session.thinkingAt) {
        applySessions(engine, [{ ...session, thinking: false }]);
    }
}
