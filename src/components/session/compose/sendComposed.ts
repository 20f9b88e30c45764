import type { PendingCommunication } from '@/sync/agents/agentQuestions';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import type { ImagePickerItem, SendMessageOptions } from '@/sync/outgoing';
import type { Session } from '@/sync/records';
import { Listeners } from '@/utils/listeners';
import { typedSince } from '@/utils/strings/typedSince';

/** How the screen reads and changes the text, which lives in its field so that typing renders nothing else. */
export interface ComposerHandle {
    getMessage(): string;
    /** Also clears the stored draft. */
    clearMessage(): void;
    setMessage(text: string): void;
    /** The text stays in the field while it is being sent. What is typed meanwhile belongs behind it. */
    moveCaretToEnd(): void;
}

type FindComposer = () => ComposerHandle | null;

export interface SendingServices {
    readSession(sessionId: string): Session | undefined;
    replaceDraft(sessionId: string, text: string): void;
    removeImage(sessionId: string, imageId: string): void;
    /** Calls `onTakenAway` when one of the pictures is removed, until the returned function is called. */
    followImages(sessionId: string, images: readonly ImagePickerItem[], onTakenAway: () => void): () => void;
    sendMessage(sessionId: string, text: string, options: SendMessageOptions): Promise<boolean>;
    cancelCommunication(sessionId: string, id: string, kind: string): Promise<void>;
}

export interface Composed {
    sessionId: string;
    text: string;
    images: readonly ImagePickerItem[];
    /**
     * What the agent has asked. The message itself is an answer, so these questions are withdrawn once it has arrived.
     */
    questions: readonly PendingCommunication[];
}

/** How long a message may take before the button shows it. Most are accepted sooner, and the button would flicker. */
const PATIENCE_MS = 300;

/**
 * Sends what is composed: one message at a time for each session, even if its screens close and open again meanwhile.
 * Text and pictures leave their composer only when the message is accepted.
 */
export class ComposedSender {
    private readonly inFlight = new Set<string>();
    private readonly slow = new Set<string>();
    private readonly composers = new Map<FindComposer, string>();
    private readonly listeners = new Listeners();

    constructor(private readonly services: SendingServices) {}

    readonly subscribe = this.listeners.subscribe;

    /** Whether a message has been on its way for so long that the button should show it. */
    isSending(sessionId: string | null): boolean {
        return sessionId !== null && this.slow.has(sessionId);
    }

    /** Registers a composer that is on the screen with the session's draft, until the returned function is called. */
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
        // If a picture is removed while its message is being sent, neither of the two is sent.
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

    /**
     * Removes the sent text from its composer: otherwise it would wait there to be sent a second time. What was typed
     * after it stays.
     */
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

/**
 * Whether another device has changed the draft since the message was sent. Only a Kez session shares its composer. A
 * new time stamp alone does not count: the text may be from this device, and only have been stored late.
 */
function hasForeignDraft(
    session: Session | undefined,
    stampAtSend: Session['draftUpdatedAt'],
    own: readonly string[],
): boolean {
    if (!session?.draft || !isKezMetadataV1(session.metadata)) return false;
    return session.draftUpdatedAt !== stampAtSend && !own.includes(session.draft);
}
