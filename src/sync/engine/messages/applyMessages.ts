import { ownEntry } from '@/utils/values/ownEntry';
import { messagePlanMode } from '../../storage/slices/messagePlanMode';
import type { MessageSource } from '../../storage/slices/messagesSlice';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { confirmArrivals } from './arrivals';
import type { SessionStream } from './sessionStreams';

const SLOW_MS = 8;

/** The one door through which messages enter the store. What comes from the relay takes the stream's lock first. */
export function applyMessages(
    engine: EngineContext,
    stream: SessionStream,
    messages: readonly NormalizedMessage[],
    source: MessageSource,
): void {
    const { sessionId } = stream;
    confirmArrivals(engine, sessionId, messages);
    // Old pages say nothing about the mode of today.
    if (source !== 'history' && messagePlanMode(messages) !== null) stream.modeBeforePlan = undefined;

    const startedAt = performance.now();
    const { enteredPlanMode } = engine.storage.getState().applyMessages(sessionId, messages, source);
    const duration = performance.now() - startedAt;
    if (duration > SLOW_MS) {
        const total = ownEntry(engine.storage.getState().sessionMessages, sessionId)?.messages.length ?? 0;
        const figures = `${duration.toFixed(1)}ms batch=${messages.length} total=${total}`;
        console.log(`[perf] applyMessages ${sessionId} ${figures}`);
    }

    if (!enteredPlanMode || source === 'history') return;
    if (source === 'sync') {
        engine.operations.setAgentModes(sessionId, { permissionMode: 'plan' });
        return;
    }
    const permissionMode = ownEntry(engine.storage.getState().sessions, sessionId)?.permissionMode ?? null;
    stream.modeBeforePlan = { permissionMode };
}
