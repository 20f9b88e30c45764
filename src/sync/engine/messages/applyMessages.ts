import { ownEntry } from '@/utils/values/ownEntry';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { confirmArrivals } from './arrivals';
import type { SessionStream } from './sessionStreams';

const SLOW_MS = 8;

/**
 * Where messages come from: `push` tells what happens now, `page` what was missed. `history` is older and says nothing
 * about the present state of the agent.
 */
export type MessageSource = 'push' | 'page' | 'history';

/**
 * Puts messages into the store; all of them go through here. For messages from the relay the caller has to hold the
 * stream's lock.
 */
export function applyMessages(
    engine: EngineContext,
    stream: SessionStream,
    messages: readonly NormalizedMessage[],
    source: MessageSource,
): void {
    const { sessionId } = stream;
    confirmArrivals(engine, sessionId, messages);
    if (source !== 'history') {
        stream.planMode.note(ownEntry(engine.storage.getState().sessions, sessionId), messages, source);
    }

    const startedAt = performance.now();
    engine.storage.getState().applyMessages(sessionId, messages);
    const duration = performance.now() - startedAt;
    if (duration > SLOW_MS) {
        const total = ownEntry(engine.storage.getState().sessionMessages, sessionId)?.messages.length ?? 0;
        const figures = `${duration.toFixed(1)}ms batch=${messages.length} total=${total}`;
        console.log(`[perf] applyMessages ${sessionId} ${figures}`);
    }
}
