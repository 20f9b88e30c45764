import type { PendingCommunication } from '@/sync/agents/agentQuestions';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import type { ImagePickerItem, SendMessageOptions } from '@/sync/outgoing';
import type { Session } from '@/sync/records';
import { Listeners } from '@/utils/listeners';
import { typedSince } from '@/utils/strings/typedSince';

/** The text lives in its field, so that typing draws nothing else: this is how the screen gets at it. */
export interface ComposerHandle {
    getMessage(): string;
    /** Also forgets the stored draft. */
    clearMessage(): void;
    setMessage(text: string): void;
    /** A text that is being sent stays for a while. What is typed meanwhile belongs behind it. */
    moveCaretToEnd(): void;
}

type FindComposer = () => ComposerHandle | null;

export interface SendingServices {
    readSession(sessionId: string): Session | undefined;
    replaceDraft(sessionId: string, text: string): void;
    removeImage(sessionId: string, imageId: string): void;
    /** Tells when one of the pictures is taken away, until the returned function is called. */
    followImages(sessionId: string, images: readonly ImagePickerItem[], onTakenAway: () => void): () => void;
    sendMessage(sessionId: string, text: string, options: SendMessageOptions): Promise<boolean>;
    cancelCommunication(sessionId: string, id: string, kind: string): Promise<void>;
}

export interface Composed {
    sessionId: string;
    text: string;
    images: readonly ImagePickerItem[];
    /** What the agent has asked. A message answers in its own way, so they are withdrawn once it has arrived. */
    questions: readonly PendingCommunication[];
}

/** Most messages are accepted sooner, and the button should not flicker. */
const PATIENCE_MS = 300;

/**
 * Sends what is composed, once at a time for a session, whichever screens come and go meanwhile. Text and pictures leave
 * their composer only when the message is accepted.
 */
export class ComposedSender {
    private readonly inFlight = new Set<string>();
    private readonly slow = new Set<string>();
    private readonly composers = new Map<FindComposer, string>();
    private readonly listeners = new Listeners();

    constructor(private readonly services: SendingServices) {}

    readonly subscribe = this.listeners.subscribe;

    /** Whether a message has been under way for so long that a person should see it. */
    isSending(sessionId: string | null): boolean {
        return sessionId !== null && this.slow.has(sessionId);
    }

    /** A composer is before the user's eyes with the session's draft, until the returned function is called. */
    follow(sessionId: string, composer: FindComposer): () => void {
        const find = () => composer();
        this.composers.set(find, sessionId);
        return () => void this.composers.delete(find);
    }

    async send(composed: Composed): Promise<void> {
        const { sessionId, text, images, questions } = composed;
        if (this.inFlight.has(sessionId) || (text.trim() === '' && images.length === 0)) return;
        const draftUpdatedAt = this.services.readSession(sessionId)?.draftUpdatedAt;
        const upload = new AbortController();
        // A picture that its writer takes away goes nowhere, and neither does the message that was to go with it.
        const stopFollowing = this.services.followImages(sessionId, images, () => upload.abort());
        const cancelled = new Promise<false>((resolve) => {
            upload.signal.addEventListener('abort', () => resolve(false));
        });
        const onAccepted = () => {
            stopFollowing();
            this.takeOut(sessionId, text, draftUpdatedAt);
            for (const { id } of images) this.services.removeImage(sessionId, id);
        };

        this.inFlight.add(sessionId);
        const patience = setTimeout(() => this.show(sessionId, true), PATIENCE_MS);
        try {
            const attachments = images.length > 0 ? images : undefined;
            const awaitDelivery = questions.length > 0;
            const options = { source: 'chat', attachments, awaitDelivery, signal: upload.signal, onAccepted };
            const sending = this.services.sendMessage(sessionId, text, options);
            if (await Promise.race([sending, cancelled])) await this.dismiss(composed);
        } catch (error) {
            console.error('Failed to send message while dismissing agent questions:', error);
        } finally {
            stopFollowing();
            clearTimeout(patience);
            this.inFlight.delete(sessionId);
            this.show(sessionId, false);
        }
    }

    private show(sessionId: string, isSlow: boolean): void {
        if (isSlow) this.slow.add(sessionId);
        else if (!this.slow.delete(sessionId)) return;
        this.listeners.tell();
    }

    /** Or the message would wait in the composer again, to be sent a second time. What was written behind it stays. */
    private takeOut(sessionId: string, sent: string, stampAtSend: Session['draftUpdatedAt']): void {
        const session = this.services.readSession(sessionId);
        const shown = [...this.composers].flatMap(([find, id]) => (id === sessionId ? (find() ?? []) : []));
        for (const composer of shown) {
            const held = composer.getMessage();
            if (hasForeignDraft(session, stampAtSend, [sent, held])) continue;
            const rest = typedSince(sent, held);
            if (rest === held) continue;
            if (rest === '') composer.clearMessage();
            else composer.setMessage(rest);
        }
        if (shown.length > 0 || !session?.draft) return;
        const rest = typedSince(sent, session.draft);
        if (rest !== session.draft) this.services.replaceDraft(sessionId, rest);
    }

    private async dismiss({ sessionId, questions }: Composed): Promise<void> {
        const results = await Promise.allSettled(
            questions.map((question) =>
                this.services.cancelCommunication(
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
}

/** The composer of a Kez session is shared. A new stamp on a text of this device is only a keystroke, stored late. */
function hasForeignDraft(
    session: Session | undefined,
    stampAtSend: Session['draftUpdatedAt'],
    own: readonly string[],
): boolean {
    if (!session?.draft || !isKezMetadataV1(session.metadata)) return false;
    return session.draftUpdatedAt !== stampAtSend && !own.includes(session.draft);
}
