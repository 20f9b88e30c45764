/** A picture that the user chose. */
export interface ImagePickerItem {
    /** Tells it from the other pictures of its message. */
    id: string;
    uri: string;
    name: string;
    size: number;
    width: number;
    height: number;
    mimeType: string;
    thumbhash?: string;
    /** It was sealed and stored before, for a message of this session that did not leave. */
    stored?: { sessionId: string; ref: string };
}

export interface SendMessageOptions {
    /** Shown in place of the text. */
    displayText?: string;
    /** Who sends: "chat", "option", "new_session" or "voice". */
    source?: string;
    attachments?: readonly ImagePickerItem[];
    /** Return only once the relay has the message, or it was given up, and tell which. */
    awaitDelivery?: boolean;
    /** Cancels the message up to the moment when it is queued. */
    signal?: AbortSignal;
    /** Whether the caller still wants it. Asked after each wait. */
    isCurrent?: () => boolean;
    /** The message is queued. */
    onAccepted?: () => void;
}
