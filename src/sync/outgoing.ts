/** A picture that the user chose. */
export interface ImagePickerItem {
    /** Tells the picture from the others of the same message. */
    id: string;
    uri: string;
    name: string;
    size: number;
    width: number;
    height: number;
    mimeType: string;
    thumbhash?: string;
    /** Set if the picture was uploaded before, for a message of this session that was not sent. */
    stored?: { sessionId: string; ref: string };
}

export interface SendMessageOptions {
    /** Shown in place of the text. */
    displayText?: string;
    /** Who sends: "chat", "option", "new_session" or "voice". */
    source?: string;
    attachments?: readonly ImagePickerItem[];
    /** Resolve only once the outcome is known: true if the relay has the message, false if it was given up. */
    awaitDelivery?: boolean;
    /** Cancels the message up to the moment when it is queued. */
    signal?: AbortSignal;
    /** Whether the caller still wants the message to be sent. Asked after each wait. */
    isCurrent?: () => boolean;
    /** Called when the message has been queued. */
    onAccepted?: () => void;
}
