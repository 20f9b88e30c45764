import type { PendingCommunication } from '@/sync/agents/agentQuestions';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import type { ImagePickerItem, SendMessageOptions } from '@/sync/outgoing';
import type { Session } from '@/wire/storageTypes';

/** The text lives in its field, so that typing draws nothing else: this is how the screen gets at it. */
export interface ComposerHandle {
    getMessage(): string;
    /** Also forgets the stored draft. */
    clearMessage(): void;
    setMessage(text: string): void;
}

/** The view that sends, as it is at the moment of asking: a send may outlast it. */
interface SendingView {
    shownSessionId(): string | null;
    composer(): ComposerHandle | null;
    removeImage(id: string): void;
}

export interface SendingServices {
    readSession(sessionId: string): Session | undefined;
    forgetDraft(sessionId: string): void;
    sendMessage(sessionId: string, text: string, options: SendMessageOptions): Promise<boolean>;
    cancelCommunication(sessionId: string, id: string, kind: string): Promise<void>;
}

export interface Composed {
    sessionId: string;
    images: readonly ImagePickerItem[];
    /** What the agent has asked. A message answers in its own way, so they are withdrawn once it has arrived. */
    questions: readonly PendingCommunication[];
}

/** Sends what a view's composer holds, once at a time for a session. The text leaves its field only when it is queued. */
export function createComposedSender(view: SendingView, services: SendingServices) {
    const inFlight = new Set<string>();

    async function dismiss({ sessionId, questions }: Composed): Promise<void> {
        const results = await Promise.allSettled(
            questions.map((question) =>
                services.cancelCommunication(
                    sessionId,
                    question.id,
                    question.kind === 'form' ? 'form' : question.rawKind,
                ),
            ),
        );
        for (const result of results) {
            if (result.status === 'rejected') console.error('Failed to dismiss an agent question:', result.reason);
        }
    }

    return async (composed: Composed): Promise<void> => {
        const { sessionId, images, questions } = composed;
        const composer = view.composer();
        const text = composer?.getMessage() ?? '';
        if (inFlight.has(sessionId) || (text.trim() === '' && images.length === 0)) return;
        const draftUpdatedAt = services.readSession(sessionId)?.draftUpdatedAt;

        const onAccepted = () => {
            const session = services.readSession(sessionId);
            if (view.shownSessionId() !== sessionId) {
                // Or the message would wait in the composer again, to be sent a second time.
                if (session?.draft === text) services.forgetDraft(sessionId);
                return;
            }
            const isUntouched = view.composer() === composer && composer?.getMessage() === text;
            if (isUntouched && !hasForeignDraft(session, draftUpdatedAt, text)) composer.clearMessage();
            for (const { id } of images) view.removeImage(id);
        };

        inFlight.add(sessionId);
        try {
            const attachments = images.length > 0 ? images : undefined;
            const options = { source: 'chat', attachments, awaitDelivery: questions.length > 0, onAccepted };
            if (await services.sendMessage(sessionId, text, options)) await dismiss(composed);
        } catch (error) {
            console.error('Failed to send message while dismissing agent questions:', error);
        } finally {
            inFlight.delete(sessionId);
        }
    };
}

/** The composer of a Kez session is shared. A new stamp on the sent text is only the last keystroke, stored late. */
function hasForeignDraft(session: Session | undefined, stampAtSend: Session['draftUpdatedAt'], sent: string): boolean {
    if (!session?.draft || !isKezMetadataV1(session.metadata)) return false;
    return session.draftUpdatedAt !== stampAtSend && session.draft !== sent;
}
