import type { ImagePickerItem } from './attachments';
import type { EngineContext } from './engineContext';

/**
 * Everything that a user writes to an agent goes through here: it shows at once (`enqueueMessages` of `messageQueue`),
 * waits in the outbox and leaves with its session's send loop. Refusals are told through `engine.alert`.
 * `engine.loops.sessions` brings a session that is not known yet.
 */

export interface SendMessageOptions {
    displayText?: string;
    /** Who sends: "chat", "option", "new_session" or "voice". */
    source?: string;
    attachments?: readonly ImagePickerItem[];
    awaitDelivery?: boolean;
    signal?: AbortSignal;
    isCurrent?: () => boolean;
    onAccepted?: () => void;
}

/** Whether the message was queued. */
export async function sendMessage(
    _engine: EngineContext,
    _sessionId: string,
    _text: string,
    _options: SendMessageOptions = {},
): Promise<boolean> {
    throw new Error('Sending is not available yet');
}

/** Fails when the session or its keys do not come in time. */
export async function ensureSessionReady(_engine: EngineContext, _sessionId: string): Promise<void> {
    throw new Error('Sending is not available yet');
}
