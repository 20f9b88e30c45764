import type { AgentEvent, NormalizedAgentMessage, NormalizedEvent, NormalizedUserMessage } from '../messageTypes';
import type { Fold } from './entries';
import { parseMessageAsEvent } from './events';
import type { TracedMessage } from './tracer';
import { resetTodos, resetUsage } from './usage';
import { joinShownCopy, takeReceipt } from './userMessages';

type UserRecord = TracedMessage & NormalizedUserMessage;
export type AgentRecord = TracedMessage & NormalizedAgentMessage;

/** A record that shows as one line between the messages. */
export interface Line {
    record: TracedMessage;
    event: AgentEvent;
}

interface Screened {
    spoken: (UserRecord | AgentRecord)[];
    /** Records of the agent that show as one line instead of a message. */
    lines: Line[];
    events: Line[];
    hasReadyEvent: boolean;
}

/**
 * Sorts the records of the main transcript. Leaves out records that are known already, and those that only tell what
 * has become of a message or a turn.
 */
export function screenRecords(fold: Fold, records: readonly TracedMessage[], settled: Set<string>): Screened {
    const { messageIds } = fold.state;
    const screened: Screened = { spoken: [], lines: [], events: [], hasReadyEvent: false };
    for (const record of records) {
        if (record.role === 'user' && joinShownCopy(fold, record, settled)) continue;
        if (messageIds.has(record.id)) continue;
        if (record.role === 'event') {
            messageIds.set(record.id, record.id);
            const event = screenEvent(fold, record.content, record, settled);
            if (event === 'ready') screened.hasReadyEvent = true;
            else if (event) screened.events.push({ record, event });
            continue;
        }
        const event = parseMessageAsEvent(record);
        if (event) {
            messageIds.set(record.id, record.id);
            screened.lines.push({ record, event });
        } else {
            screened.spoken.push(record);
        }
    }
    return screened;
}

/** Returns the event if a person sees it, and "ready" for the end of a turn. */
function screenEvent(
    fold: Fold,
    event: NormalizedEvent,
    { createdAt, order }: TracedMessage,
    settled: Set<string>,
): AgentEvent | 'ready' | undefined {
    const { state } = fold;
    switch (event.type) {
        case 'user-message-accepted':
            takeReceipt(fold, event.ref, { createdAt, order }, settled);
            return undefined;
        case 'user-message-rejected':
            takeReceipt(fold, event.ref, { createdAt, order, error: event.reason, pictures: event.pictures }, settled);
            return undefined;
        case 'ready':
            state.words.turnEnds.push(order);
            return 'ready';
        case 'message':
            if (event.message === 'Turn started') return undefined;
            if (event.message === 'Context was reset') resetTodos(state, { createdAt, order });
            if (event.message === 'Context was reset' || event.message === 'Compaction completed') {
                resetUsage(state, { createdAt, order });
            }
            return event;
        case 'switch':
            // The agent is started anew, and nothing waits for it any longer.
            state.words.turnEnds.push(order);
            return event;
        case 'limit-reached':
            return event;
    }
}
